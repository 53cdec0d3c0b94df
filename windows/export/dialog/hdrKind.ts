import { isHeifPath, isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import { resolveExportHeifChromaSubsampling } from '../../../common/export/exportQuality.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { type HlgHints, isHlgStill, isNikonHlgHeifSource } from '../item/hlg.ts';

type HdrKind = 'nikon-hdr-hlg' | 'heif-hlg' | 'sdr';

/** Whether a HEIF of the still would have HDR, and from which source. Null for a file that has only 8 bits. */
export function detectSingleFileHdrKind(
  sourcePath: string,
  metadata: HlgHints,
  edit: Edit,
  editMode?: EditEngine,
): HdrKind | null {
  if (!isHeifPath(sourcePath) && !isSupportedEditModeRawPath(sourcePath)) return null;
  const engine = editMode ?? edit.engine ?? 'jpg';
  if (isNikonHlgHeifSource({ sourcePath, engine, metadata, edit })) return 'nikon-hdr-hlg';
  return isHeifPath(sourcePath) && engine === 'heif-native' && isHlgStill(metadata, edit)
    ? 'heif-hlg'
    : 'sdr';
}

/** The line that says what the HEIF would be, the same in every language. Null for a JPEG. */
export function hdrLineOf(kind: HdrKind, format: ExportSettings['format']): string | null {
  const chroma = resolveExportHeifChromaSubsampling(format);
  if (!chroma) return null;
  if (kind === 'nikon-hdr-hlg') return 'HLG NEF → 10bit HDR HEIF (BT.2100 HLG)';
  return `${kind === 'heif-hlg' ? 'HEIF HLG → 10bit HDR HEIF' : '→ 10bit SDR HEIF'} ${[...chroma].join(':')}`;
}
