import { CritiqueBlock } from '../../critique/index.ts';
import { renderCritiqueImage } from '../edited/critiqueImage.ts';
import type { ShownStill } from '../viewerStore.ts';

interface CritiqueHostProps {
  still: ShownStill;
  hasEdit: boolean;
  showsEdit: boolean;
}

export function CritiqueHost({ still, hasEdit, showsEdit }: CritiqueHostProps) {
  return (
    <CritiqueBlock
      filePath={still.path}
      defaultVariant={showsEdit ? 'edited' : 'original'}
      getEditedImageBuffer={hasEdit ? () => renderCritiqueImage(still) : undefined}
    />
  );
}
