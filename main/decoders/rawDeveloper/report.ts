/*
 * Turns whatever a developer reported, which may lack fields or hold wrong ones, into a typed
 * report by checking it field by field.
 */
import {
  booleanField,
  defineRecord,
  enumField,
  nullable,
  numberField,
  refine,
  required,
  stringField,
} from '../../../common/base/record.ts';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { RawDeveloperReport } from '../../../common/decoding/rawDecoding.ts';

const fraction = required(numberField());
const TOLERANCE = 0.001;

/** Inside the picture, and smaller than it. */
function isRealCrop({ x, y, w, h }: Rectangle): boolean {
  const margins = [x, y, 1 - x - w, 1 - y - h];
  // The tolerance forgives rounding at the edges. A crop of x 0, y 0, w 1, h 0.9995 cuts off only
  // 0.0005 and counts as the whole picture, so it is turned down; x 0.1, y 0.1, w 0.8, h 0.8
  // passes.
  return w > 0 && h > 0 && Math.min(...margins) > -TOLERANCE && Math.max(x, y, 1 - w, 1 - h) > TOLERANCE;
}

const reportRecord = defineRecord({
  engine: enumField(['libraw', 'dng-sdk']),
  embeddedLensCorrectionStatus: enumField(['unknown', 'applied', 'not_applied']),
  embeddedLensCorrectionApplied: nullable(booleanField()),
  asShotKelvin: nullable(refine(numberField(), (kelvin) => (kelvin > 0 ? kelvin : undefined))),
  cameraCrop: nullable(
    refine(defineRecord({ x: fraction, y: fraction, w: fraction, h: fraction }), (crop) =>
      isRealCrop(crop) ? crop : undefined,
    ),
  ),
  cfaPattern: nullable(enumField(['bayer', 'xtrans', 'non-cfa'])),
  exposureSource: nullable(stringField()),
});

export const normalizeDeveloperReport: (value: unknown) => RawDeveloperReport = reportRecord.normalize;
