/**
 * The bridge to the plug-in of a Loupedeck console: knobs and commands come in, mode and slider values go out. Any
 * program on this computer can connect, so what it sends is checked. `controlledPages` decides which windows get it.
 */
export { type ControllerHost, registerLoupedeckIPC } from './operations.ts';
export { startLoupedeckBridge, stopLoupedeckBridge } from './server.ts';
