/**
 * Without a display, the browser runs headless, and windows exist only as far as the application and tests can tell.
 */
export const hasDisplay =
  process.platform === 'darwin' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** A test drives the application: dialogs take their answers from a list, and nothing opens outside. */
export const isDriven = process.env.KIVOMA_DIALOG_ANSWERS !== undefined;
