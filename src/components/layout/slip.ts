/** The hand also moves a little during a tap or a click. What can be dragged follows it only after this many px. */
export const slip = 16;
