/**
 * Renames sharp's GLib calls in the Linux binaries below `nodeModules`.
 */
export function separateGlib(nodeModules: string): void;
