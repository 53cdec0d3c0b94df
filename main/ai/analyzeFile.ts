import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { uniq } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import {
  booleanField,
  defineRecord,
  type Infer,
  listOf,
  numberField,
  stringField,
} from '../../common/base/record.ts';
import type { ClipAnalysis } from '../../common/services/aiAnalysis.ts';
import { getCachedEntryReadOnly, getThumbnailDir, upsertClipAnalysis } from '../store/index.ts';
import { sendAICommand } from './aiBridge.ts';

const ANALYSIS_TIMEOUT_MS = 120_000;
const MOST_FRAMES = 10;

const imageAnalysis = defineRecord({
  facesCount: numberField({ min: 0, step: 1 }),
  hasChild: booleanField(),
  hasAdult: booleanField(),
  hasPet: booleanField(),
  petType: stringField(),
  sceneTypes: listOf(stringField(), { dropsInvalid: true }),
  faceQualityMax: numberField(),
  headBodyRatios: listOf(numberField(), { dropsInvalid: true }),
});
type VisionImageAnalysis = Infer<typeof imageAnalysis>;

export interface FileToAnalyze {
  filePath: string;
  thumbPath: string;
}

/**
 * Stores what the helper sees in a file's thumbnail and in the frames of its scrub strip. Answers false, with nothing
 * stored, when the thumbnail fails or the signal is aborted.
 */
export async function analyzeFile(
  { filePath, thumbPath }: FileToAnalyze,
  signal: AbortSignal,
): Promise<boolean> {
  try {
    const seen = [await analyzeImage(thumbPath)];
    for (const frame of await findScrubFrames(filePath)) {
      signal.throwIfAborted();
      await analyzeImage(frame).then(
        (analysis) => seen.push(analysis),
        (error) => console.warn(`[ai] Frame left out, ${frame}: ${messageOf(error)}`),
      );
    }
    signal.throwIfAborted();
    upsertClipAnalysis(mergeAnalyses(filePath, seen));
    return true;
  } catch (error) {
    if (!signal.aborted) console.warn(`[ai] Analysis failed for ${filePath}: ${messageOf(error)}`);
    return false;
  }
}

async function analyzeImage(imagePath: string): Promise<VisionImageAnalysis> {
  const analysis = imageAnalysis.parse(
    await sendAICommand('analyze-image', { path: imagePath }, ANALYSIS_TIMEOUT_MS),
  );
  if (!analysis) throw new Error('The answer holds no analysis');
  return analysis;
}

async function findScrubFrames(filePath: string): Promise<string[]> {
  const hash = getCachedEntryReadOnly(filePath)?.hash;
  if (!hash) return [];
  const folder = path.join(getThumbnailDir(), `${hash}_scrub`);
  const names = await readdir(folder).catch(() => []);
  return names
    .filter((name) => /\.(jpe?g|png)$/.test(name))
    .sort()
    .slice(0, MOST_FRAMES)
    .map((name) => path.join(folder, name));
}

function mergeAnalyses(filePath: string, seen: readonly VisionImageAnalysis[]): ClipAnalysis {
  return {
    filePath,
    faces_count: Math.max(...seen.map(({ facesCount }) => facesCount)),
    has_child: seen.some(({ hasChild }) => hasChild),
    has_adult: seen.some(({ hasAdult }) => hasAdult),
    has_pet: seen.some(({ hasPet }) => hasPet),
    pet_type: seen.find(({ petType }) => petType)?.petType ?? null,
    scene_types: uniq(seen.flatMap(({ sceneTypes }) => sceneTypes)),
    face_quality_max: Math.max(...seen.map(({ faceQualityMax }) => faceQualityMax)) || null,
    head_body_ratios: seen.flatMap(({ headBodyRatios }) => headBodyRatios),
    analyzed_at: new Date().toISOString(),
    frame_count: seen.length,
  };
}
