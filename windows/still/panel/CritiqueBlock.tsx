import { type ComponentType, Suspense } from 'react';
import { isBuilt } from '../../../bridge/contract/index.ts';

interface CritiqueSectionProps {
  filePath: string;
  defaultVariant: 'original' | 'edited';
  /** A JPEG of the edit, for a still that has one; null when it can't be made. */
  getEditedImageBuffer?: () => Promise<Uint8Array | null>;
}

/** Undefined in a build without the photo critique. */
const CritiqueSection: ComponentType<CritiqueSectionProps> | undefined = undefined;

/** The photo critique in the panels of viewer and editor, on the platforms that have it. */
export function CritiqueBlock(props: CritiqueSectionProps) {
  if (!isBuilt('photoReviewListPaths') || /^(Win|Linux)/.test(navigator.platform)) return null;
  return <Suspense>{CritiqueSection && <CritiqueSection {...props} />}</Suspense>;
}
