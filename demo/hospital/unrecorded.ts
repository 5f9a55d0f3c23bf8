/** Of this patient nothing has been recorded: HADDARANI, YUSUF. */
export const unrecorded = 5108;
