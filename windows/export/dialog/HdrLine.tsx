/*
 * Combines a still's stored edit with its metadata from the file store into one hint. Kind and
 * line are derived on each render, so another format or late metadata shows at once.
 */
import { useEffect, useState } from 'react';
import { DEFAULT_EDIT, type Edit, editToDraw } from '../../../common/edit/edit.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { useFileStore } from '../../state/index.ts';
import { Hint } from '../../ui/index.ts';
import { detectSingleFileHdrKind, hdrLineOf } from './hdrKind.ts';

interface HdrLineProps {
  filePath: string;
  editMode?: EditEngine;
  format: ExportSettings['format'];
}

/** Says which kind of HEIF one still would become. Mount it anew for another still. */
export function HdrLine({ filePath, editMode, format }: HdrLineProps) {
  const sourcePath = useFileStore(({ resolveVariantSourcePath }) => resolveVariantSourcePath(filePath));
  const metadata = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(sourcePath));
  // Null until the edit is read, and no line shows before that. A failed read counts as an
  // unedited still.
  const [edit, setEdit] = useState<Edit | null>(null);
  useEffect(() => {
    window.vexaAPI.editParamsGet(filePath).then(
      (row) => setEdit(editToDraw(row)),
      () => setEdit(DEFAULT_EDIT),
    );
  }, [filePath]);

  const kind = edit && detectSingleFileHdrKind(sourcePath, metadata, edit, editMode);
  // Null for a JPEG, as `kind` is for a file with only 8 bits; then nothing is rendered.
  const line = kind && hdrLineOf(kind, format);
  return line && <Hint>{line}</Hint>;
}
