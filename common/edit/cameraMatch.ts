import { clamp } from 'es-toolkit';
import { defineRecord, enumField, type Infer, numberField, required } from '../base/record.ts';
import { rawSettingsRecord } from '../decoding/rawSettings.ts';

const amountField = rawSettingsRecord.fields.cameraMatchAmount;
const channelGain = required(numberField({ default: 1, min: 0.65, max: 1.55 }));

const cameraMatchRecord = defineRecord({
  version: enumField([3]),
  ev: required(numberField({ min: -1.25, max: 1 })),
  red: channelGain,
  green: channelGain,
  blue: channelGain,
  shadowEv: required(numberField({ min: -0.75, max: 0.75 })),
  highlightEv: required(numberField({ min: -0.9, max: 0.45 })),
  contrast: numberField({ min: -0.25, max: 0.35 }),
  saturation: numberField({ default: 1, min: 0.75, max: 1.35 }),
});

/** How a decode has to be changed to look like the camera's own picture of the same shot. */
export type RawCameraMatch = Infer<typeof cameraMatchRecord>;

/** Null for anything that lacks one of the six measured values; contrast and saturation came later. */
export function normalizeRawCameraMatch(value: unknown): RawCameraMatch | null {
  return cameraMatchRecord.parse(value) ?? null;
}

/** In percent. */
function normalizeCameraMatchAmount(value: unknown, fallback = 100): number {
  return amountField.parse(value) ?? clamp(fallback, amountField.min, amountField.max);
}

/** The part of a match that an amount in percent leaves. */
export function scaleRawCameraMatch(value: unknown, amount: unknown): RawCameraMatch | null {
  const match = normalizeRawCameraMatch(value);
  if (!match) return null;
  const share = normalizeCameraMatchAmount(amount) / 100;
  return {
    version: match.version,
    ev: match.ev * share,
    red: match.red ** share,
    green: match.green ** share,
    blue: match.blue ** share,
    shadowEv: match.shadowEv * share,
    highlightEv: match.highlightEv * share,
    contrast: match.contrast * share,
    saturation: 1 + (match.saturation - 1) * share,
  };
}

const MEASURED_KEYS = cameraMatchRecord.keys.filter((key) => key !== 'version');

/** Whether the match changes too little to be seen. */
export function rawCameraMatchIsIdentity(match: RawCameraMatch | null | undefined): boolean {
  return !match || MEASURED_KEYS.every((key) => Math.abs(match[key] - cameraMatchRecord.default[key]) < 0.01);
}

/** A text by which an auto tone remembers the match that it was measured under. */
export function rawCameraMatchSignature(value: unknown): string | null {
  const match = normalizeRawCameraMatch(value);
  return match && MEASURED_KEYS.map((key) => match[key].toFixed(6)).join('|');
}
