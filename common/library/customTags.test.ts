import { describe, expect, it } from 'vitest';
import { normalizeCustomTagSettings } from './customTags.ts';

const tagsOf = (...tags: unknown[]) => normalizeCustomTagSettings({ tags }).tags;

describe('a set of tags', () => {
  it('falls back to none, switched off', () => {
    const unused = { enabled: false, numberShortcutSwapEnabled: false, tags: [] };
    for (const value of [null, undefined, [], 'text', 3, { enabled: 'true', tags: {} }])
      expect(normalizeCustomTagSettings(value)).toEqual(unused);
  });

  it('keeps one tag for each code that has a letter or a digit', () => {
    const codes = tagsOf({ code: 'ab' }, { code: 'a-b!' }, { code: 'ABCD' }, { code: '犬!' }, null, 'x');
    expect(codes.map((tag) => tag.code)).toEqual(['AB', 'ABC']);
  });

  it('gives every tag an id of its own', () => {
    const tags = tagsOf(
      { code: 'K1' },
      { code: 'A', id: 'x' },
      { code: 'B', id: ' x! ' },
      { code: 'C', id: 'x' },
      { code: 'D', id: 'i'.repeat(60) },
    );
    const ids = new Map(tags.map((tag) => [tag.code, tag.id]));
    expect(Object.fromEntries(ids)).toEqual({ K1: 'tag_k1', A: 'x', B: 'x_2', C: 'x_3', D: 'i'.repeat(48) });
  });

  it('sorts by order, then by code, and numbers anew', () => {
    const tags = tagsOf(
      { code: 'B', order: 5 },
      { code: 'Z', order: '1' },
      { code: 'A', order: 1 },
      { code: 'M' },
      { code: 'L', order: null },
    );
    expect(tags.map((tag) => tag.code + tag.order)).toEqual(['A0', 'Z1', 'M2', 'L3', 'B4']);
  });

  it('repairs colours and cuts descriptions', () => {
    const [first, second] = tagsOf(
      { code: 'A', color: ' #A1B2C3 ', description: 'd'.repeat(130) },
      { code: 'B', color: '#abc', description: 7 },
    );
    expect(first).toMatchObject({ color: '#A1B2C3', description: 'd'.repeat(120) });
    expect(second).toMatchObject({ color: '#ef4444', description: '' });
  });

  it('takes the first fifty', () => {
    const many = Array.from({ length: 60 }, (_, index) => ({ code: `${index}`, order: -index }));
    expect(tagsOf(...many).map((tag) => tag.code)).toEqual(
      many
        .slice(0, 50)
        .map((tag) => tag.code)
        .reverse(),
    );
  });
});
