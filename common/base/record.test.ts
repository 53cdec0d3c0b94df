/*
 * Checks how a record with nested, nullable, listed and refined fields turns arbitrary values into
 * whole records.
 */
import { expect, it } from 'vitest';
import { defineRecord, listOf, nullable, numberField, refine, required, stringField } from './record.ts';

const fraction = required(numberField({ min: 0, max: 1 }));
/**
 * The rule sees values already clamped: from -1 to 0.5 arrives as 0 to 0.5 and passes.
 */
const span = refine(defineRecord({ from: fraction, to: fraction }), (value) =>
  value.from < value.to ? value : undefined,
);
const record = defineRecord({
  exposure: numberField({ min: -5, max: 5, step: 0.01, readsAsStored: true }),
  filter: defineRecord({ name: stringField('none'), amount: numberField({ default: 50, max: 100 }) }),
  span: nullable(span),
  regions: listOf(defineRecord({ id: required(stringField()) }), { dropsInvalid: true }),
});

// `changed` lists only what differs from the defaults. An exposure of 7.123 stays, as its limits
// bind controls only, while an amount of 140 is clamped to 100. A refused span falls back to null.
it.each<[given: unknown, changed: object]>([
  [[1], {}],
  [{ exposure: 7.123, unknown: 1 }, { exposure: 7.123 }],
  [{ filter: { name: 3, amount: 140 } }, { filter: { name: 'none', amount: 100 } }],
  [{ span: { from: -1, to: 0.5 } }, { span: { from: 0, to: 0.5 } }],
  [{ span: { to: 0.5 } }, {}],
  [{ span: { from: 0.6, to: 0.5 } }, {}],
  [{ regions: [{ id: 'a' }, {}, null] }, { regions: [{ id: 'a' }] }],
])('normalises %j', (given, changed) => {
  expect(record.normalize(given)).toEqual({ ...record.default, ...changed });
});

it('keeps the keys in the order of declaration, on which stored JSON texts rely', () => {
  expect(Object.keys(record.normalize({ span: null, exposure: 1 }))).toEqual(record.keys);
});
