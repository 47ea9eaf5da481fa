# How the host presents each filter: its name, picture, menu and help text, the image modes it works on, and how it wants
# selected pixels in each of seven cases. The two flag bytes of `mode` stand for bitmap, grayscale, indexed, RGB, CMYK, HSL,
# HSB, multichannel; duotone, Lab, from the highest bit on.
set(fici 01010100010101000101010001010100010101000101010001010100)
set(fici_feather 00000100010101000101010000000100010101000000010001010100)

property_list(16000 kind 8BFM name "Blur" icon 17030 oflt 0 hstm " blr" catg "Blur" vers 0x00040000
    help "Blur the image"
    mode 5fc0 fici ${fici})
property_list(16005 kind 8BFM name "Blur Edges" oflt 0 hstm "blre" catg "Blur" vers 0x00040000
    help "Blur only high-contrast areas in the image"
    mode 5fc0 fici ${fici})
property_list(16010 kind 8BFM name "Blur More" icon 17041 oflt 0 hstm "blrm" catg "Blur" vers 0x00040000
    help "Blur the image 4 times more than the Blur filter"
    mode 5fc0 fici ${fici})
property_list(16020 kind 8BFM name "Gaussian Blur..." icon 17042 oflt 0 hstm "gblr" catg "Blur" vers 0x00040000
    help "Apply a weighted average to pixels in the image with a user defined radius"
    mode 5fc0 fici ${fici})
property_list(16030 kind 8BFM name "Average..." icon 17039 oflt 0 hstm " avg" catg "Blur" vers 0x00040000
    help "Average each pixel in the image with a user defined radius"
    mode 5fc0 fici ${fici})
property_list(16040 kind 8BFM name "Fill..." icon 17068 oflt 0 hstm " fll" catg "Other" vers 0x00040000
    help "Fill all pixels in the image by a user defined amount"
    mode ffc0 fici ${fici})
property_list(16100 kind 8BFM name "Add Noise..." icon 17046 oflt 16 hstm "nois" catg "Noise" vers 0x00040000
    help "Add noise to the image"
    mode 5fc0 fici ${fici})
property_list(16110 kind 8BFM name "Median..." icon 17049 oflt 0 hstm "medn" catg "Noise" vers 0x00040000
    help "Remove noise by median filtering with a user defined radius"
    mode 5fc0 fici ${fici})
property_list(16120 kind 8BFM name "Dust & Scratches..." icon 17048 oflt 0 hstm "dtsc" catg "Noise" vers 0x00040000
    help "Remove noise by median filtering with a user defined radius and threshold"
    mode 5fc0 fici ${fici})
property_list(16130 kind 8BFM name "Despeckle..." icon 17047 oflt 0 hstm "dpkl" catg "Noise" vers 0x00040000
    help "Remove speckles from the image"
    mode 5fc0 fici ${fici})
property_list(16200 kind 8BFM name "Clouds" icon 17051 oflt 17 hstm "clds" catg "Render" vers 0x00040000
    help "Render clouds in the image"
    mode 5fc0 fici ${fici})
property_list(16210 kind 8BFM name "Wheel" icon 17052 oflt 17 hstm "whel" catg "Render" vers 0x00040000
    help "Create a color wheel in the image"
    mode 1800 fici ${fici})
property_list(16300 kind 8BFM name "Sharpen" icon 17033 oflt 0 hstm "shrp" catg "Sharpen" vers 0x00040000
    help "Sharpen pixels in the image"
    mode 5fc0 fici ${fici})
property_list(16310 kind 8BFM name "Sharpen More" icon 17056 oflt 0 hstm "shrm" catg "Sharpen" vers 0x00040000
    help "Sharpen the image 4 times more than the Sharpen filter"
    mode 5fc0 fici ${fici})
property_list(16320 kind 8BFM name "Sharpen Edges" icon 17055 oflt 0 hstm "shre" catg "Sharpen" vers 0x00040000
    help "Sharpen only high-contrast areas in the image"
    mode 5fc0 fici ${fici})
property_list(16330 kind 8BFM name "Unsharp Mask..." icon 17057 oflt 0 hstm "ushp" catg "Sharpen" vers 0x00040000
    help "Sharpen pixels in the image with a user defined radius and amount"
    mode 5fc0 fici ${fici})
property_list(16400 kind 8BFM name "Solarize" icon 17060 oflt 0 hstm "solr" catg "Stylize" vers 0x00040000
    help "Mimic the effect of briefly exposing film to light during development"
    mode 5fc0 fici ${fici})
property_list(16410 kind 8BFM name "Trace Contour..." icon 17061 oflt 0 hstm "tcnt" catg "Stylize" vers 0x00040000
    help "Trace the contour of pixels in the image based on threshold"
    mode 5fc0 fici ${fici})
property_list(16420 kind 8BFM name "Emboss..." icon 17059 oflt 0 hstm "embs" catg "Stylize" vers 0x00040000
    help "Make image appear raised or recessed"
    mode 5fc0 fici ${fici})
property_list(16430 kind 8BFM name "Spherize..." icon 17109 oflt 0 hstm "sphr" catg "Other" vers 0x00040000
    help "Apply spherical and other quadric surface projections to images"
    mode 7fc0 fici ${fici})
property_list(16500 kind 8BFM name "Custom..." icon 17067 oflt 0 hstm "cstm" catg "Other" vers 0x00040000
    help "Apply a user defined convolution to the image"
    mode 5fc0 fici ${fici})
property_list(16510 kind 8BFM name "Maximum..." icon 17070 oflt 0 hstm "maxm" catg "Other" vers 0x00040000
    help "Set each pixel in the image to the highest value within a user defined radius"
    mode 5fc0 fici ${fici})
property_list(16520 kind 8BFM name "Minimum..." icon 17071 oflt 0 hstm "minm" catg "Other" vers 0x00040000
    help "Set each pixel in the image to the lowest value within a user defined radius"
    mode 5fc0 fici ${fici})
property_list(16530 kind 8BFM name "High Pass..." icon 17069 oflt 0 hstm "hpas" catg "Other" vers 0x00040000
    help "Isolate high-contrast edges in the image"
    mode 5fc0 fici ${fici})
property_list(16540 kind 8BFM name "Offset..." icon 17072 oflt 0 hstm "ofst" catg "Other" vers 0x00040000
    help "Offset all pixels in the image by a user defined amount"
    mode ffc0 fici ${fici})
property_list(16550 kind 8BFM name "Color Equalization..." icon 17083 oflt 0 hstm "cleq" mgrp 1243 vers 0x00040000
    help "Adjust saturation of colors in the image"
    mode 1840 fici ${fici})
property_list(16600 kind 8BFM name "De-Interlace..." icon 17063 oflt 1 hstm "dint" catg "Video" vers 0x00040000
    help "Alter every other row in the image"
    mode 7fc0 fici ${fici})
property_list(16700 kind 8BFM name "Color Range..." icon 17017 oflt 1 hstm "clrg" mgrp 1232 vers 0x00040000
    help "Select a range of colors in the image"
    mode 7ec0 fici ${fici})
property_list(16710 kind 8BFM name "Feather..." icon 17018 oflt 0 hstm "fthr" mgrp 1232 vers 0x00040000
    help "Feather the mask of selected pixels"
    mode 5fc0 fici ${fici_feather})
property_list(16800 kind 8BFM name "Histogram..." icon 17065 oflt 1 hstm "hist" catg "View" vers 0x00040000
    help "Display a histogram of the image"
    mode 5fc0 fici ${fici})
property_list(16900 kind 8BFM name "Invert" icon 17076 oflt 0 hstm "invt" mgrp 1242 catg "Adjust" vers 0x00040000
    help "Reverse the colors in an image as in a photographic negative"
    mode dfc0 fici ${fici})
property_list(16910 kind 8BFM name "Threshold..." icon 17077 oflt 0 hstm "thrs" mgrp 1242 vers 0x00040000
    help "Set pixels in the image to full or no brightness based on a threshold"
    mode 5fc0 fici ${fici})
property_list(16920 kind 8BFM name "Posterize..." icon 17078 oflt 0 hstm "post" mgrp 1242 vers 0x00040000
    help "Change the image to have a user defined number of brightness steps"
    mode 5fc0 fici ${fici})
property_list(17000 kind 8BFM name "Levels..." icon 17079 oflt 1 hstm "lvls" mgrp 1243 vers 0x00040000
    help "Remap values in each channel of the image"
    mode 5fc0 fici ${fici})
property_list(17010 kind 8BFM name "Curves..." icon 17080 oflt 0 hstm "clrg" mgrp 1243 vers 0x00040000
    help "Use a line graph to map brightness values of an image"
    mode 5fc0 fici ${fici})
property_list(17020 kind 8BFM name "Brightness/Contrast..." icon 17081 oflt 0 hstm "brct" mgrp 1243 vers 0x00040000
    help "Adjust the brightness and contrast of the image"
    mode 5fc0 fici ${fici})
property_list(17030 kind 8BFM name "Color Balance..." icon 17082 oflt 0 hstm "clbl" mgrp 1243 vers 0x00040000
    help "Adjust color balance in shadows, midtones, and highlights"
    mode 1e00 fici ${fici})
property_list(17100 kind 8BFM name "Hue/Saturation..." icon 17084 oflt 0 hstm "hsat" mgrp 1244 vers 0x00040000
    help "Adjust the hue, saturation, and lightness of the image"
    mode 1e40 fici ${fici})
property_list(17200 kind 8BFM name "Desaturate" icon 17085 oflt 0 hstm "dsat" mgrp 1245 vers 0x00040000
    help "Convert the image to shades of gray without changing color mode"
    mode 1e40 fici ${fici})
property_list(17247 kind 8BFM name "Twirl..." icon 17074 oflt 0 hstm "twrl" catg "Other" vers 0x00040000
    help "Apply twirl effect to the image"
    mode 7fc0 fici ${fici})
property_list(18000 kind 8BFM name "Analyzer..." oflt 0 hstm "anlz" catg "View" vers 0x00040000
    help "Graphs rows and columns of pixels"
    mode 4080 fici ${fici})
property_list(18010 kind 8BFM name "Sample..." oflt 0 hstm "samp" catg "View" vers 0x00040000
    help "Scale pixels interactively"
    mode 4080 fici ${fici})
property_list(18247 kind 8BFM name "Ripple..." icon 17073 oflt 0 hstm "ripl" catg "Other" vers 0x00040000
    help "Apply the ripple effect to the image"
    mode 7fc0 fici ${fici})
property_list(18248 kind 8BFM name "Motion Blur..." icon 17044 oflt 0 hstm "mblr" catg "Blur" vers 0x00040000
    help "Blurs the image linearly as in photography with slow shutter speeds"
    mode 5f40 fici ${fici})
property_list(18249 kind 8BFM name "Radial Blur..." icon 17107 oflt 0 hstm "rblr" catg "Blur" vers 0x00040000
    help "Blurs image points over a circular path"
    mode 5f40 fici ${fici})
property_list(18250 kind 8BFM name "Zoom Blur..." icon 17108 oflt 0 hstm "zblr" catg "Blur" vers 0x00040000
    help "Blurs image points along the radii of a circle whose center is at the center of the image"
    mode 5f40 fici ${fici})
