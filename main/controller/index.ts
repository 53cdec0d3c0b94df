/** The bridge to the plug-in of a Loupedeck console: knobs and commands come in, mode and slider values go out. */
export { type ControllerHost, registerLoupedeckIPC } from './operations.ts';
export { startLoupedeckBridge, stopLoupedeckBridge } from './server.ts';
