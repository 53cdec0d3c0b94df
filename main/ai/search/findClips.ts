import type { AiFilterContext } from '../../../bridge/contract/aiHelper.ts';
import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { ClipAnalysis } from '../../../common/services/aiAnalysis.ts';
import { getAllClipAnalysis, getSearchableFiles, type SearchableFile } from '../../store/index.ts';
import type { AiSearchConditions } from './conditions.ts';

/** The paths of all files in view that meet every condition, in the library's order. */
export function findClips(
  conditions: AiSearchConditions,
  { activeFolder, mediaMode }: AiFilterContext,
): string[] {
  const analyses = new Map(getAllClipAnalysis().map((analysis) => [analysis.filePath, analysis]));
  return getSearchableFiles()
    .filter(({ mediaType }) => !mediaMode || mediaMode === 'all' || (mediaType ?? 'movie') === mediaMode)
    .filter(({ filePath }) => !activeFolder || hasPathPrefix(filePath, activeFolder))
    .filter((file) => fitsMetadata(file, conditions) && fitsContent(analyses.get(file.filePath), conditions))
    .map(({ filePath }) => filePath);
}

function fitsMetadata(file: SearchableFile, { dateFrom, dateTo, camera, lens, format }: AiSearchConditions) {
  const time = file.creationTime;
  return (
    (!dateFrom || (!!time && time >= dateFrom)) &&
    (!dateTo || (!!time && time <= `${dateTo}T23:59:59`)) &&
    containsText(file.cameraModel, camera) &&
    containsText(file.lensModel, lens) &&
    (!format || isSameFormat(file.codecType, format))
  );
}

const containsText = (text: string | null, part: string) =>
  (text ?? '').toLowerCase().includes(part.toLowerCase());

const foldFormat = (format: string) => format.toUpperCase().replaceAll('-', '').replaceAll('_', ' ');

function isSameFormat(codecType: string, format: string): boolean {
  const [own, wanted] = [foldFormat(codecType), foldFormat(format)];
  return own.includes(wanted) || wanted.includes(own);
}

function fitsContent(seen: ClipAnalysis | undefined, conditions: AiSearchConditions) {
  const { hasChild, hasPet, petType, matchedTags } = conditions;
  const isOtherPet = petType && seen?.pet_type && seen.pet_type.toLowerCase() !== petType.toLowerCase();
  return (
    (!hasChild || seen?.has_child) &&
    (matchedTags.length === 0 || matchedTags.some((tag) => seen?.scene_types.includes(tag))) &&
    (!(hasPet || petType) || (seen?.has_pet && !isOtherPet))
  );
}
