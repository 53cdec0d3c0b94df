import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { srgbToLinear } from '../../common/color/transferFunctions.ts';

const tokens = readFileSync(new URL('tokens.css', import.meta.url), 'utf8');
const PLAIN_ROLE = /--([\w-]+): light-dark\((#\w{6}), (#\w{6})\)/g;
const roles = new Map(
  [...tokens.matchAll(PLAIN_ROLE)].map(([, role, light, dark]) => [role, { light, dark }]),
);

function luminance(colour = ''): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) =>
    srgbToLinear(Number.parseInt(colour.slice(at, at + 2), 16) / 255),
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const GROUNDS = ['canvas', 'workspace', 'panel', 'raised-panel'];

it.each([
  ['text', [...GROUNDS, 'control', 'control-hover']],
  ['muted-text', [...GROUNDS, 'control']],
  ['good', GROUNDS],
  ['warning', GROUNDS],
  ['danger', [...GROUNDS, 'control']],
  ['on-accent', ['accent']],
])('%s can be read on everything it stands on', (text, grounds) => {
  for (const ground of grounds) {
    for (const appearance of ['light', 'dark'] as const) {
      const [one, other] = [text, ground].map((role) => luminance(roles.get(role)?.[appearance]) + 0.05);
      const contrast = Math.max(one ?? 0, other ?? 0) / Math.min(one ?? 1, other ?? 1);
      expect(contrast, `${appearance}: ${text} on ${ground}`).toBeGreaterThanOrEqual(4.5);
    }
  }
});
