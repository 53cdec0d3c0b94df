// The page's end of the talk with the player's process. This page has no `vexaAPI`.
import { type CubeLut, parseCubeFile } from '../../common/video/cubeLut.ts';
import type { LutEntry } from '../../common/video/lutEntry.ts';
import { PLAYER_API, type PlayerAction, type PlayerState } from '../../common/video/playerPage.ts';

/** Relative to the page's own address, which depends on the shell. */
const addressOf = (question: string) => `.${PLAYER_API}${question}`;

async function ask(question: string, options?: RequestInit): Promise<Response> {
  const answer = await fetch(addressOf(question), options);
  if (!answer.ok) throw new Error(`The player has no answer to "${question}"`);
  return answer;
}

/** The player's state after the given revision. The answer comes once there is a newer one. */
export const stateAfter = async (revision: number): Promise<PlayerState> =>
  (await ask(`state/${revision}`)).json();

export const clipAddress = (clipId: number) => addressOf(`clip/${clipId}`);

/** Empty behind the last frame. */
export const fetchFrame = async (clipId: number, index: number, signal: AbortSignal) =>
  (await ask(`frame/${clipId}/${index}`, { signal })).arrayBuffer();

export const fetchLuts = async (): Promise<LutEntry[]> => (await ask('luts')).json();

export const fetchChosenLut = async (signal: AbortSignal): Promise<CubeLut | null> =>
  parseCubeFile(await (await ask('lut', { signal })).text());

export function act(action: PlayerAction): void {
  ask('action', { method: 'POST', body: JSON.stringify(action) }).catch(console.error);
}
