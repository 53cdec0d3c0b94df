/** So many files are asked about or changed at once: neither this window nor the others wait for long. */
export const FILES_AT_ONCE = 500;
