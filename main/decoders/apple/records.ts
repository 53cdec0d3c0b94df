/*
 * Gives fixed shapes to what the Apple RAW helper is sent and what it answers. Options pass
 * through the first record before they become the helper's JSON argument and part of the cache
 * key. The helper's answer passes through the second before callers see it.
 */
import {
  booleanField,
  defineRecord,
  listOf,
  nullable,
  numberField,
  refine,
  stringField,
} from '../../../common/base/record.ts';
import type { AppleRawProbeResult } from '../../../common/decoding/rawDecoding.ts';

/**
 * Null stands for no amount given. With a `max` of 3, 7 becomes 3, while NaN becomes null.
 */
const amount = (max: number) => nullable(numberField({ min: 0, max }));
/**
 * " 8 " becomes "8", and a text of blanks only becomes null, like a missing one.
 */
const version = refine(nullable(stringField()), (text) => text?.trim() || null);

export const normalizeAppleRawOptions = defineRecord({
  decoderVersion: version,
  luminanceNoiseReductionAmount: amount(1),
  colorNoiseReductionAmount: amount(1),
  sharpnessAmount: amount(1),
  contrastAmount: amount(1),
  localToneMapAmount: amount(1),
  boostAmount: amount(1),
  detailAmount: amount(3),
  moireReductionAmount: amount(3),
  boostShadowAmount: amount(2),
  gamutMappingEnabled: nullable(booleanField()),
  lensCorrectionEnabled: nullable(booleanField()),
}).normalize;

const answerRecord = defineRecord({
  raw16LinearInput: booleanField(true),
  probe: defineRecord({
    selectedDecoderVersion: version,
    supportedDecoderVersions: listOf(stringField(), { dropsInvalid: true }),
    luminanceNoiseReductionSupported: booleanField(),
    colorNoiseReductionSupported: booleanField(),
    sharpnessSupported: booleanField(),
    contrastSupported: booleanField(),
    detailSupported: booleanField(),
    moireReductionSupported: booleanField(),
    localToneMapSupported: booleanField(),
    lensCorrectionSupported: booleanField(),
  }),
});

/**
 * Hands on `probe` under the name `appleRaw`, with a copy of the version list.
 */
export function normalizeAppleRawAnswer(value: unknown): {
  raw16LinearInput: boolean;
  appleRaw: AppleRawProbeResult;
} {
  const { raw16LinearInput, probe } = answerRecord.normalize(value);
  return {
    raw16LinearInput,
    appleRaw: { ...probe, supportedDecoderVersions: [...probe.supportedDecoderVersions] },
  };
}
