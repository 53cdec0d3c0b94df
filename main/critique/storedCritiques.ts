// Deleting and copying critiques. What fails rejects with a text for the user.
import { readFile } from 'node:fs/promises';
import type { PhotoReview, PhotoReviewVariant } from '../../common/services/photoReview.ts';
import { exists } from '../files/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { openPicture } from '../pictures/index.ts';
import { deletePhotoReview, getPhotoReview, isPictureOfCritique } from '../store/index.ts';
import { isInCritiqueFolder, removeFromCritiqueFolder } from './critiqueFolder.ts';
import type { CritiqueHost } from './critiqueHost.ts';

const texts = () => getCurrentMainMessages().photoReview;

export async function deleteCritique(filePath: string, variant: PhotoReviewVariant): Promise<void> {
  const review = getPhotoReview(filePath, variant);
  if (!review) return;
  deletePhotoReview(filePath, variant);
  const pictures = [review.thumbnailPath, review.critiqueCardPath];
  await Promise.all(pictures.filter((each) => !isPictureOfCritique(each)).map(removeFromCritiqueFolder));
}

export async function copyCritique(
  host: CritiqueHost,
  review: PhotoReview | null,
  part: 'text' | 'image' | 'card',
): Promise<void> {
  if (!review) throw new Error(texts().critiqueNotFound);
  if (part === 'text') return host.copyText(review.reviewMarkdown);
  const png = await (part === 'image'
    ? loadAsPng(review.thumbnailPath, texts().imageFileNotFound)
    : loadAsPng(review.critiqueCardPath, texts().critiqueCardNotFound));
  return host.copyPng(png);
}

async function loadAsPng(picturePath: string, notFound: string): Promise<Buffer> {
  if (!isInCritiqueFolder(picturePath) || !(await exists(picturePath))) throw new Error(notFound);
  try {
    return await (await openPicture(await readFile(picturePath))).png().toBuffer();
  } catch (cause) {
    throw new Error(texts().previewLoadFailed, { cause });
  }
}
