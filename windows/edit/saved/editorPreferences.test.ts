import { pickBy } from 'es-toolkit';
import { expect, it, vi } from 'vitest';
import { editorPreferences } from './editorPreferences.ts';

const storing = (text: string | null) => vi.stubGlobal('localStorage', { getItem: () => text });

it.each<[keyof typeof editorPreferences, string | null, unknown]>([
  ['toneCurveOpen', null, false],
  ['lensProfileOpen', null, true],
  ['lensProfileOpen', 'false', false],
  ['brushRadius', '300', 150],
  ['brushRadius', 'abc', 24],
  ['brushRadius', '', 24],
  ['grid', 'golden', 'golden'],
  ['grid', 'spiral', 'none'],
])('reads %s from %j as %j', (name, text, value) => {
  storing(text);
  expect(editorPreferences[name].read()).toBe(value);
});

it('visits every slider but those that are switched off', () => {
  storing('{"exposure":false,"other":false,"tint":"no"}');
  expect(pickBy(editorPreferences.azNavigation.read(), (isVisited) => !isVisited)).toEqual({
    exposure: false,
  });
});
