/** The number of files per request, small enough that no window is blocked for long. */
export const FILES_AT_ONCE = 500;
