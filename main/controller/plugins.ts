// What the plug-ins are told. One that connects late is brought up to date.
import type { WebSocket } from 'ws';
import type { LoupedeckSliderState } from '../../bridge/contract/controller.ts';

const PROTOCOL_VERSION = 1;

const clients = new Set<WebSocket>();
/** In the order in which the sliders were first reported. */
const latestSliderStates = new Map<string, object>();
/**
 * Kept even while no plug-in is connected, since the greeting repeats it.
 */
let currentMode = 'browse';

export function welcomePlugin(client: WebSocket): void {
  clients.add(client);
  client.once('close', () => clients.delete(client));
  // Nothing is awaited between `add` and the last `send`, so no broadcast can get in ahead of the
  // greeting.
  const greeting = [
    { type: 'hello', protocol: PROTOCOL_VERSION },
    modeMessage(),
    ...latestSliderStates.values(),
  ];
  for (const message of greeting) client.send(JSON.stringify(message));
}

/**
 * Mode and slider states stay, so a plug-in that connects after a restart still gets them.
 */
export function dropPlugins(): void {
  for (const client of clients) client.terminate();
  clients.clear();
}

export function setPluginMode(mode: string): void {
  // Each change of focus ends up here, mostly with the mode unchanged.
  if (mode === currentMode) return;
  currentMode = mode;
  broadcastToPlugin(modeMessage());
}

export function reportSlider({ key, value, label, formatted, valueIsKelvin }: LoupedeckSliderState): void {
  const message = { type: 'slider-changed', key, value, label, formatted, valueIsKelvin };
  // Setting a known key again keeps its place in the map.
  latestSliderStates.set(key, message);
  broadcastToPlugin(message);
}

const modeMessage = () => ({ type: 'mode-changed', mode: currentMode });

function broadcastToPlugin(message: object): void {
  const text = JSON.stringify(message);
  // A socket that is closing stays in the set until its "close" event.
  for (const client of clients) if (client.readyState === client.OPEN) client.send(text);
}
