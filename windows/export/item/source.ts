// The pixels that an item is drawn from.

import { messageOf } from '../../../common/base/errors.ts';
import type { Size } from '../../../common/base/size.ts';
import type { TicketedFile } from '../../../common/decoding/pixelTicket.ts';
import { isRawRefusal } from '../../../common/decoding/rawDecoding.ts';
import { cameraMatchAmountOf } from '../../../common/edit/edit.ts';
import type { UprightStill } from '../../../common/export/exportFile.ts';
import type { PreviewFailure } from '../../../common/library/preview.ts';
import { parsePixelSize } from '../../../common/metadata/pixelSize.ts';
import { decodeStill, fallbackEngineOf, type StillPicture } from '../../edit/index.ts';
import { rawFailureTexts } from '../../i18n/index.ts';
import { readInThread, receivePixels } from '../../platform/index.ts';
import { sizesApproximatelyMatch } from '../../still/index.ts';
import type { ExportPlan } from './plan.ts';

export async function loadExportSource(plan: ExportPlan): Promise<StillPicture> {
  try {
    return await decodeSource(plan);
  } catch (error) {
    // A decoder's error doesn't say whether the file is missing, of an unsupported kind or damaged. Making its preview
    // does.
    const preview = await window.vexaAPI.preparePreview(plan.sourcePath);
    const { w: width, h: height } = parsePixelSize(plan.metadata?.resolution) ?? { w: 0, h: 0 };
    // A file can have a preview though its picture is too large.
    const failure = preview.ok ? isTooLarge({ width, height }) && 'tooLarge' : preview.failure;
    const text = failure && REASONS[failure];
    throw text ? new Error(`${rawFailureTexts()[text]} (${plan.sourcePath})`) : error;
  }
}

const REASONS: Partial<Record<PreviewFailure, keyof ReturnType<typeof rawFailureTexts>>> = {
  missing: 'notFound',
  silent: 'notFound',
  tooLarge: 'tooLarge',
  unsupported: 'unknownKind',
};

/**
 * Decodes with the plan's engine. When that refuses a RAW file, another engine is tried, and the embedded JPEG last.
 */
async function decodeSource(plan: ExportPlan): Promise<StillPicture> {
  if (plan.engine === 'jpg') return loadPlainPicture(plan);
  try {
    const needsMatch = cameraMatchAmountOf(plan.edit, plan.rawSettings) > 0;
    // The pixels are read in a thread, as the page may still be drawing the previous picture.
    return await decodeStill(plan, { needsMatch, read: readInThread });
  } catch (error) {
    const reason = messageOf(error);
    if (!isRawRefusal(reason)) throw error;
    const engine = fallbackEngineOf(plan.engine, error, plan) ?? 'jpg';
    return engine === 'jpg' ? loadEmbeddedJpeg(plan, reason) : decodeSource({ ...plan, engine });
  }
}

/** Reads the file itself. The editor's preview is compressed anew when it has to be turned or converted. */
async function loadPlainPicture({ sourcePath }: ExportPlan): Promise<StillPicture> {
  const still = await window.vexaAPI.exportDecodeStillImage(sourcePath);
  if (!still) throw new Error(rawFailureTexts().damaged);
  return pictureOf(still);
}

async function loadEmbeddedJpeg({ sourcePath, metadata }: ExportPlan, reason: string): Promise<StillPicture> {
  const still = await window.vexaAPI.exportDecodeStillImage(sourcePath);
  const full = parsePixelSize(metadata?.resolution);
  if (still && full && sizesApproximatelyMatch(lying(full.w, full.h), lying(still.width, still.height)))
    return pictureOf(still);
  throw new Error(`${rawFailureTexts().noEngine} (${reason})`);
}

const lying = (...sides: number[]) => ({ w: Math.max(...sides), h: Math.min(...sides) });

/** Whether a picture is larger than the browser's images and canvases can be. */
const isTooLarge = ({ width, height }: Size) => Math.max(width, height) > 65_535 || width * height > 2 ** 28;

async function pictureOf(still: TicketedFile<UprightStill>): Promise<StillPicture> {
  const { data, type } = still;
  const file = new Blob([await receivePixels(data)], { type });
  try {
    return { engine: 'jpg', source: await createImageBitmap(file) };
  } catch (error) {
    const { tooLarge, damaged } = rawFailureTexts();
    throw new Error(`${isTooLarge(still) ? tooLarge : damaged} (${messageOf(error)})`);
  }
}
