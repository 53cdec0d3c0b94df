/**
 * Chromium is started with these switches, so that pages can always draw with WebGL. They lift protections against
 * foreign pages, but only our own pages are loaded.
 */
export const GRAPHICS_SWITCHES = [
  // Without a usable graphics card, as on a remote desktop, the processor draws.
  'enable-unsafe-swiftshader',
  // A page whose picture was too much for the card may draw again.
  'disable-domain-blocking-for-3d-apis',
];
