# Completion for bash: `. Program/completion.bash` in this folder, or in ~/.bashrc with its whole path.
# It asks the program, so that it knows all that the program knows.
_orvane() {
    local program typed=${COMP_WORDS[COMP_CWORD]} words=() found
    program=$(dirname "${BASH_SOURCE[0]}")/../build/run/bin/orvane
    for found in "${COMP_WORDS[@]:1:COMP_CWORD}"; do
        words+=("${found//[\"\'\\]/}")
    done
    COMPREPLY=()
    while IFS= read -r found; do
        [[ ${found,,} == "${words[-1],,}"* ]] || continue
        [[ $typed == [\"\']* ]] || printf -v found '%q' "$found" # within quotes it stands as it is
        COMPREPLY+=("$found")
    done < <("$program" complete "${words[@]}" 2>/dev/null)
    [[ ${#COMPREPLY[@]} != 1 || ${COMPREPLY[0]} != *= ]] || compopt -o nospace
}
complete -o default -F _orvane orvane ./run
