import { useEffect, useState } from 'react';
import { messageOf } from '../../../common/base/errors.ts';
import type { GpxImportPreview } from '../../../common/metadata/gpx.ts';
import { showAlert } from '../../dialogs/index.ts';
import { plainReason } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { applyMatches } from './applyMatches.ts';
import { findTargets } from './findTargets.ts';
import { assignmentsOf, matchedPaths } from './matches.ts';
import { previewMatches } from './previewMatches.ts';
import { type Scope, stillsIn } from './scopes.ts';

export interface Matching {
  scope: Scope;
  timeOffsetSeconds: number;
  toleranceSeconds: number;
}

/** The state of the dialog: the track, its matches, and which of them are to be applied. */
export function useGpxImport(onClose: () => void) {
  const [gpxPath, setGpxPath] = useState('');
  const [preview, setPreview] = useState<GpxImportPreview>();
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set());
  const [isPreviewing, setIsPreviewing] = useState(false);
  const [isApplying, setIsApplying] = useState(false);
  const [closing] = useState(() => new AbortController());
  useEffect(() => () => closing.abort(), [closing]);

  const selectTrack = () => inBackground(window.vexaAPI.gpxSelectFile(), (path) => path && setGpxPath(path));

  const showPreview = async ({ scope, ...matching }: Matching) => {
    if (!gpxPath) return showAlert({ text: (t) => t('gpx.selectFileAlert') });
    const stills = stillsIn(scope, useFileStore.getState());
    if (stills.length === 0) return showAlert({ text: (t) => t('gpx.noTargets') });
    setIsPreviewing(true);
    try {
      const targets = await findTargets(stills, closing.signal);
      const found = await previewMatches({ gpxPath, targets, ...matching }, closing.signal);
      setPreview(found);
      setChosen(new Set(matchedPaths(found)));
    } catch (error) {
      if (!closing.signal.aborted)
        void showAlert({ text: (t) => t('gpx.previewFailed', { error: plainReason(messageOf(error)) }) });
    }
    setIsPreviewing(false);
  };

  const apply = async () => {
    if (!preview) return;
    const assignments = assignmentsOf(preview, chosen);
    if (assignments.length === 0) return showAlert({ text: (t) => t('gpx.noApplyTargets') });
    setIsApplying(true);
    try {
      await applyMatches(assignments);
      if (!closing.signal.aborted) onClose();
      void showAlert({ text: (t) => t('gpx.applyComplete', { count: assignments.length }) });
    } catch (error) {
      void showAlert({ text: (t) => t('gpx.applyFailed', { error: plainReason(messageOf(error)) }) });
    }
    setIsApplying(false);
  };

  return { gpxPath, selectTrack, preview, showPreview, isPreviewing, chosen, setChosen, apply, isApplying };
}
