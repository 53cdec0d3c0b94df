import { trim } from 'es-toolkit';
import { nameOf } from '../../../common/base/paths.ts';
import { isHeifExportFormat } from '../../../common/export/exportQuality.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { useFileStore } from '../../state/index.ts';

const NAME_OF_NAMELESS = 'export';
const MAX_LABEL_LENGTH = 48;

export const basenameFromAnyPath = (path: string) => nameOf(path.replace(/[/\\]+$/, '')) || NAME_OF_NAMELESS;

/**
 * How the user is told of a display path. That of an edit variant means nothing to them, so it goes by its file and
 * label.
 */
export function shownPathOf(displayPath: string): string {
  const variant = useFileStore.getState().getEditVariantForDisplayPath(displayPath);
  return variant ? `${variant.originalFilePath} (${variant.label.replace(/[/\\]/g, ' ')})` : displayPath;
}

const sanitizeExportNamePart = (label: string) =>
  trim(label.replace(/[\\/:*?"<>|\s_]+/g, '_'), '_').slice(0, MAX_LABEL_LENGTH);

export function resolveExportFileName(
  sourcePath: string,
  { format, sameName }: Pick<ExportSettings, 'format' | 'sameName'>,
  variantLabel = '',
) {
  const name = basenameFromAnyPath(sourcePath).replace(/\.[^.]*$/, '') || NAME_OF_NAMELESS;
  const base = [name, sanitizeExportNamePart(variantLabel), sameName ? '' : 'edited']
    .filter(Boolean)
    .join('_');
  const ext = isHeifExportFormat(format) ? 'heic' : 'jpg';
  return { base, ext, full: `${base}.${ext}` };
}

/** The path to save to. For Photos it is a temporary one, from which the file is imported. */
export async function resolveExportSavePath(
  sourcePath: string,
  settings: ExportSettings,
  variantLabel?: string,
): Promise<string> {
  const { base, ext, full } = resolveExportFileName(sourcePath, settings, variantLabel);
  if (settings.target !== 'photos-app') return `${settings.outputDir}/${full}`;
  const answer = await window.vexaAPI.exportPhotosBuildSavepath(base, ext);
  if (!answer.ok) throw new Error(answer.error || 'Failed to build Photos export savepath');
  return answer.path;
}
