// The one running video player, ours or another that speaks the same lines.
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { delay } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { VideoPlayerCommand } from '../../helpers/videoPlayer/messages.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import {
  recordProcessMonitorEvent,
  startProcessUsageWatch,
  stopProcessUsageWatch,
} from '../monitor/index.ts';

const SCOPE = 'video-player';
/** A player that ends within this time has failed to start. */
const EARLY_EXIT_MS = 300;
const CLOSING_LIMIT_MS = 2000;

type PlayerProcess = ChildProcessWithoutNullStreams;

export interface PlayerProgram {
  bin: string;
  args: readonly string[];
  env?: NodeJS.ProcessEnv;
}

let running: PlayerProcess | undefined;
let closing: Promise<unknown> | undefined;

export const isVideoPlayerActive = () => running?.stdin.writable ?? false;

/** Does nothing while no player runs. */
export function sendToPlayer(command: VideoPlayerCommand): void {
  if (isVideoPlayerActive()) running?.stdin.write(`${JSON.stringify(command)}\n`);
}

/**
 * Tells the windows that the player has closed: once, and before another player can follow, which they would take for
 * closed.
 */
function forget(player: PlayerProcess): void {
  if (running !== player) return;
  running = undefined;
  broadcastAll('onVideoPlayerClosed');
}

export function closePlayer(): void {
  const player = running;
  if (!player) return;
  sendToPlayer({ cmd: 'close' });
  closing = Promise.race([new Promise((resolve) => player.once('close', resolve)), delay(CLOSING_LIMIT_MS)]);
  forget(player);
}

export const whileClosing = () => closing;

export function stopVideoServer(): void {
  const player = running;
  if (!player) return;
  recordProcessMonitorEvent(SCOPE, 'stop-request', { pid: player.pid ?? null });
  stopProcessUsageWatch(SCOPE, player.pid, 'stop-request');
  forget(player);
  player.kill();
}

/** Answers why the player could not be started, or null. Throws when the system refuses the program outright. */
export function startPlayer(
  { bin, args, env }: PlayerProgram,
  onLine: (line: string, onClosed: () => void) => void,
): Promise<string | null> {
  recordProcessMonitorEvent(SCOPE, 'launch-request', { bin, args });
  // Not as our other programs are started: this one shows a window, and must not give way to background work.
  const player = spawn(bin, args, { env });
  running = player;
  player.once('spawn', () => {
    recordProcessMonitorEvent(SCOPE, 'spawn', { pid: player.pid ?? null, bin, args });
    startProcessUsageWatch(SCOPE, player.pid);
  });
  player.stdin.on('error', (error) => console.warn('[VideoPlayer] not listening any more:', error.message));
  createInterface(player.stdout).on('line', (line) => onLine(line, () => forget(player)));
  recordErrorOutput(player);
  return watchEnd(player);
}

function recordErrorOutput({ stderr, pid }: PlayerProcess): void {
  stderr.setEncoding('utf8').on('data', (text: string) => {
    const message = text.trim();
    if (!message) return;
    console.log('[VideoPlayer]', message);
    recordProcessMonitorEvent(SCOPE, 'stderr', { pid, message });
  });
}

/** An early failure is the answer to the start; a later one goes to the windows. */
function watchEnd(player: PlayerProcess): Promise<string | null> {
  const pid = player.pid ?? null;
  const { promise: startFailure, resolve } = Promise.withResolvers<string | null>();
  let isStarting = true;
  setTimeout(() => {
    isStarting = false;
    resolve(null);
  }, EARLY_EXIT_MS);

  player.once('exit', (code, signal) => {
    const hasDied = !isStarting && running === player && code !== 0;
    stopProcessUsageWatch(SCOPE, pid, 'exit');
    recordProcessMonitorEvent(SCOPE, 'exit', { pid, code, signal });
    const failure = getCurrentMainMessages().videoPlayer.abnormalExit({ code: code ?? signal ?? '' });
    if (hasDied) broadcastAll('onVideoPlayerError', failure);
    forget(player);
    resolve(code ? failure : null);
  });
  player.on('error', ({ message }) => {
    console.error('[VideoPlayer] spawn error:', message);
    stopProcessUsageWatch(SCOPE, pid, 'error');
    recordProcessMonitorEvent(SCOPE, 'error', { pid, message });
    broadcastAll('onVideoPlayerError', message);
    forget(player);
    resolve(getCurrentMainMessages().videoPlayer.launchError({ detail: message }));
  });
  return startFailure;
}
