import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { asObject } from '../../common/base/json.ts';
import { defineRecord, refine, required, stringField } from '../../common/base/record.ts';
import {
  type CritiqueLanguage,
  MIN_PREVIEW_LONG_EDGE,
  type PhotoReview,
  type PhotoReviewVariant,
} from '../../common/services/photoReview.ts';
import { aiBridge, isAIHelperMissing } from '../ai/index.ts';
import { getCurrentMainMessages, getCurrentTroubleMessages } from '../i18n/index.ts';
import { pathOfRecords, resolveVariantSourcePath, upsertPhotoReview } from '../store/index.ts';
import { critiqueFolder, isInCritiqueFolder, removeFromCritiqueFolder } from './critiqueFolder.ts';
import { longEdgeOf, originalPictureOf, withoutPreview } from './sourcePicture.ts';

const CRITIQUE_TIMEOUT_MS = 180_000;

const picturePath = required(
  refine(stringField(), (named) => (isInCritiqueFolder(named) ? named : undefined)),
);

const helperResult = defineRecord({
  imageHash: required(stringField()),
  reviewMarkdown: required(stringField()),
  displaySummary: stringField(),
  thumbnailPath: picturePath,
  critiqueCardPath: picturePath,
});

interface CritiqueRequest {
  /** A display path. */
  filePath: string;
  variant: PhotoReviewVariant;
  /** For the edited variant: a JPEG that the window has drawn. */
  editedBuffer?: Uint8Array;
  language: CritiqueLanguage;
}

interface Picture {
  jpeg: Buffer;
  orientation: number;
}

const texts = () => getCurrentMainMessages().photoReview;

/** Stores a new critique in place of an earlier one. Rejects with a text for the user, and then leaves nothing behind. */
export async function runCritique(request: CritiqueRequest): Promise<PhotoReview> {
  const { filePath, variant } = request;
  console.log('[photo-review] runCritique start:', filePath, variant);
  const picture = await pictureToJudge(request);
  const longEdge = longEdgeOf(picture.jpeg);
  if (longEdge === null || longEdge < MIN_PREVIEW_LONG_EDGE)
    throw new Error(texts().previewTooSmall({ actual: longEdge ?? '?', required: MIN_PREVIEW_LONG_EDGE }));

  const answer = asObject(await askHelper(picture, request));
  const result = helperResult.parse(answer);
  if (!answer || !result) throw new Error(getCurrentTroubleMessages().critiqueNotFinished);
  const { exif, technicalFacts, analysis, critique } = answer;
  const reviewJson = JSON.stringify({ exif, technicalFacts, analysis, critique });
  // The helper takes minutes, in which the photo can move.
  const newPath = pathOfRecords(filePath);
  const review = { filePath: newPath, variant, ...result, reviewJson, createdAt: Date.now() };
  upsertPhotoReview(review);
  return review;
}

async function pictureToJudge({ filePath, variant, editedBuffer }: CritiqueRequest): Promise<Picture> {
  if (variant === 'edited') {
    if (!editedBuffer?.length) throw new Error(texts().editedBufferRequired);
    return { jpeg: Buffer.from(editedBuffer), orientation: 1 };
  }
  const picture = await originalPictureOf(filePath).catch((error) => withoutPreview(null, error));
  if (!picture) throw new Error(texts().previewLoadFailed);
  return picture;
}

/** Asks once: a critique takes too long for a second try that nobody has asked for. */
async function askHelper({ jpeg, orientation }: Picture, { filePath, language }: CritiqueRequest) {
  const outputDir = critiqueFolder();
  const imagePath = path.join(outputDir, `_input_${randomUUID()}.jpg`);
  await mkdir(outputDir, { recursive: true });
  try {
    await writeFile(imagePath, jpeg);
    if (!aiBridge.start())
      throw new Error(isAIHelperMissing() ? texts().helperMissing : texts().intelligenceUnavailable);
    const originalPath = resolveVariantSourcePath(filePath);
    const params = { imagePath, originalPath, outputDir, orientation, language };
    return await aiBridge.send('critique-photo', params, CRITIQUE_TIMEOUT_MS).catch(throwInPlainWords);
  } finally {
    await removeFromCritiqueFolder(imagePath);
  }
}

/** A refusal of the helper says why. Where it has died or stays silent, there are only our own technical words. */
function throwInPlainWords(error: unknown): never {
  const reason = messageOf(error);
  if (!reason.startsWith('AI helper ')) throw error;
  console.warn('[photo-review]', reason);
  throw new Error(getCurrentTroubleMessages().critiqueNotFinished);
}
