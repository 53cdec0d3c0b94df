/** The software that exported files name. It tells them from a camera's own, whose name they keep too. */
export const EXPORT_SOFTWARE = 'Kivo Mediascope';
