/**
 * Chromium is started with these, so that pages can always draw with WebGL. What they lift protects from foreign pages,
 * and only our own are loaded.
 */
export const GRAPHICS_SWITCHES = [
  // Without a usable graphics card, as on a remote desktop, the processor draws.
  'enable-unsafe-swiftshader',
  // A page whose picture was too much for the card may draw again.
  'disable-domain-blocking-for-3d-apis',
];
