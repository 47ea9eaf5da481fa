# The paint tools as the host finds them. The number is also that of the tool's row in Frame/Tools.cpp.

set(all_modes ffc0)
set(no_bitmaps 7fc0)
set(continuous_tones 5fc0) # neither bitmaps nor indexed colour
string(REPEAT 01010100 7 every_case)

function(paint_tool id name modes)
    math(EXPR undo "17501 + (${id} - 16000) / 5")
    math(EXPR redo "${undo} + 1")
    property_list(${id} kind ZVPT name "${name}" undo ${undo} redo ${redo} vers 0x00040000 mode ${modes}
                  fici ${every_case})
endfunction()

paint_tool(16000 "Airbrush tool[A]" ${all_modes})
paint_tool(16010 "Blend tool[G]" ${continuous_tones})
paint_tool(16020 "Blur tool[F]" ${continuous_tones})
paint_tool(16030 "Bucket tool[K]" ${no_bitmaps})
paint_tool(16040 "Burn tool[N]" ${continuous_tones})
paint_tool(16050 "Dodge tool[O]" ${continuous_tones})
paint_tool(16060 "Eraser tool[E]" ${all_modes})
paint_tool(16070 "Lasso tool[L]" ${all_modes})
paint_tool(16080 "Marker tool[H]" ${all_modes})
paint_tool(16090 "Marquee tool[M]" ${all_modes})
paint_tool(16100 "Remote Mover tool[V]" ${all_modes})
paint_tool(16110 "Neon tool[T]" ${continuous_tones})
paint_tool(16120 "Pencil tool[P]" ${all_modes})
paint_tool(16130 "Paintbrush tool[B]" ${all_modes})
paint_tool(16140 "Sharpen tool[R]" ${continuous_tones})
paint_tool(16150 "Smudge tool[U]" ${continuous_tones})
paint_tool(16160 "Sponge tool[D]" ${continuous_tones})
paint_tool(16170 "Rubber Stamp tool[S]" ${all_modes})
paint_tool(16180 "Wand tool[W]" ${all_modes})
