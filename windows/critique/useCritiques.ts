import { useEffect, useState } from 'react';
import { failureOf } from '../../common/base/outcome.ts';
import type {
  CritiqueEligibility,
  PhotoReview,
  PhotoReviewVariant,
} from '../../common/services/photoReview.ts';
import { showConfirm } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import { showCritiqueToast } from './critiqueToast.ts';

export type GetEditedImageBuffer = () => Promise<Uint8Array | null>;

interface Critiques {
  reviews: Record<PhotoReviewVariant, PhotoReview | null>;
  eligibility: CritiqueEligibility | null;
  isBrimloreEnabled: boolean;
}

/**
 * Loading critiques has the file's large preview read. A held arrow key must not cause that for every still that
 * passes.
 */
const LOAD_DELAY_MS = 200;

const NOTHING_KNOWN: Critiques = {
  reviews: { original: null, edited: null },
  eligibility: null,
  isBrimloreEnabled: false,
};

/** The critiques of one still, null while they load. For another still, the component has to be mounted anew. */
export function useCritiques(filePath: string, getEditedImageBuffer?: GetEditedImageBuffer) {
  const { t } = useI18n();
  const [critiques, setCritiques] = useState<Critiques | null>(null);
  const [isRunning, setIsRunning] = useState(false);
  const [error, setError] = useState<string | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => loadCritiques(filePath).then(setCritiques), LOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [filePath]);

  const setReview = (variant: PhotoReviewVariant, review: PhotoReview | null) =>
    setCritiques((known) => known && { ...known, reviews: { ...known.reviews, [variant]: review } });

  async function requestCritique(variant: PhotoReviewVariant) {
    if (variant === 'original') return window.vexaAPI.photoReviewRun(filePath, variant);
    if (!getEditedImageBuffer) throw new Error(t('critique.openEditError'));
    const jpeg = await getEditedImageBuffer();
    if (!jpeg) throw new Error(t('critique.captureFailed'));
    return window.vexaAPI.photoReviewRun(filePath, variant, jpeg);
  }

  /** Answers whether there is a new critique. */
  async function run(variant: PhotoReviewVariant): Promise<boolean> {
    setIsRunning(true);
    setError(null);
    const answer = await requestCritique(variant).catch(failureOf);
    setIsRunning(false);
    if (answer.ok) {
      setReview(variant, answer.row);
      useFileStore.getState().addCritiquedFilePath(filePath);
      showCritiqueToast('success', t('critique.generated', { variant: t(`critique.${variant}`) }));
    } else {
      const text = answer.error || t('critique.generateFailed');
      setError(text);
      showCritiqueToast('error', text);
    }
    return answer.ok;
  }

  /** Asks first. Answers whether the critique is gone. */
  async function remove(variant: PhotoReviewVariant): Promise<boolean> {
    if (!(await confirmDeletion(variant))) return false;
    const answer = await window.vexaAPI.photoReviewDelete(filePath, variant).catch(failureOf);
    if (answer.ok) {
      setReview(variant, null);
      const other = critiques?.reviews[variant === 'edited' ? 'original' : 'edited'];
      if (!other) useFileStore.getState().removeCritiquedFilePath(filePath);
      showCritiqueToast('info', t('critique.deleted'));
    } else showCritiqueToast('error', answer.error || t('critique.deleteFailed'));
    return answer.ok;
  }

  return { critiques, isRunning, error, run, remove };
}

async function loadCritiques(filePath: string): Promise<Critiques> {
  const { vexaAPI } = window;
  try {
    const [original, edited, eligibility, brimlore] = await Promise.all([
      vexaAPI.photoReviewGet(filePath, 'original'),
      vexaAPI.photoReviewGet(filePath, 'edited'),
      vexaAPI.photoReviewCheckEligible(filePath),
      vexaAPI.photoReviewGetBrimloreSettings(),
    ]);
    return { reviews: { original, edited }, eligibility, isBrimloreEnabled: brimlore.enabled };
  } catch (error) {
    console.warn(`[critique] those of ${filePath} could not be loaded:`, error);
    return NOTHING_KNOWN;
  }
}

const confirmDeletion = (variant: PhotoReviewVariant) =>
  showConfirm({
    text: (t) =>
      `${t('critique.deleteConfirm', { variant: t(`critique.${variant}`) })}\n${t('critique.deleteDescription')}`,
    action: 'common.delete',
    isIrreversible: true,
    closesOutside: true,
  });
