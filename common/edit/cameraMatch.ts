import { defineRecord, enumField, type Infer, numberField, required } from '../base/record.ts';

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
