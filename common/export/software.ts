/** Exported files name this as their software. Only that tells them from the camera's files: both name the camera. */
export const EXPORT_SOFTWARE = 'Kivo Mediascope';
