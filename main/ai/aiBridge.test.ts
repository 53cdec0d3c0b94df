import { rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { isMacOSTahoeOrLater, setMacSystem } from '../helperBridge/index.ts';
import { eventually, recorded, withMac } from '../helperBridge/testing/exampleMac.ts';
import { AI_HELPER, canUseStandInHelpers } from '../helperBridge/testing/standInHelpers.ts';
import { aiBridge, sendAICommand } from './aiBridge.ts';

describe.runIf(canUseStandInHelpers)('the line to the helper', () => {
  const mac = withMac(() => aiBridge.stop());

  it('delivers replies out of order, among garbage, and cut inside a character', async () => {
    mac.helpers.follow(
      { command: 'slow', acts: 'waits', data: 1 },
      { command: 'noisy', acts: 'garbles', data: 2 },
      { command: 'split', acts: 'stutters', data: { sea: '海\u2028辺' } },
    );
    const slow = sendAICommand('slow');
    expect(await sendAICommand('noisy')).toBe(2);
    expect(await sendAICommand('split')).toEqual({ sea: '海\u2028辺' });
    mac.helpers.release();
    expect(await slow).toBe(1);
  });

  it.each([
    ['chat-send', { error: 'No model' }, 'No model', 1],
    ['chat-send', { error: '' }, 'AI helper error', 1],
    ['chat-send', { acts: 'exits' }, 'AI helper process exited', 2],
    ['chat-send', { acts: 'waits' }, 'AI helper timeout (chat-send)', 1],
    ['analyze-image', { acts: 'waits' }, 'AI helper timeout (analyze-image)', 2],
  ] as const)('fails %s on %o with "%s" after %i launches', async (command, rule, failure, launches) => {
    mac.helpers.follow({ command, ...rule });
    const timeoutMs = failure.includes('timeout') ? 20 : undefined;
    await expect(sendAICommand(command, {}, timeoutMs)).rejects.toThrow(new Error(failure));
    expect(recorded('launch-request')).toBe(launches);
  });

  it('leaves a new helper alone when the one before it ends late', async () => {
    mac.helpers.follow({ command: 'slow', acts: 'waits', data: 'done' });
    const first = sendAICommand('slow');
    aiBridge.stop();
    const second = sendAICommand('slow');
    await expect(first).rejects.toThrow('AI helper stopped');
    await eventually(() => expect(recorded('exit')).toBeGreaterThan(0));
    mac.helpers.release();
    expect(await second).toBe('done');
  });

  it('survives a helper that is there and can not be launched', async () => {
    writeFileSync(path.join(mac.helpers.folder, AI_HELPER), '#!/no/such/interpreter\n');
    await expect(sendAICommand('chat-reset')).rejects.toThrow('AI helper process exited');
    expect(aiBridge.available).toBe(false);
  });

  it('says that there is no helper', async () => {
    rmSync(path.join(mac.helpers.folder, AI_HELPER));
    await expect(sendAICommand('chat-reset')).rejects.toThrow('AI helper not running');
  });
});

it.each([
  ['15.6', false],
  ['', false],
  [null, false],
  ['26.0', true],
  ['27.1', true],
])('takes macOS %s for Tahoe or later: %s', (version, expected) => {
  setMacSystem(version === null ? null : { version, homeFolder: '' });
  expect(isMacOSTahoeOrLater()).toBe(expected);
});
