/*
 * Shows the critique of one still in its original or edited variant, and offers to create it where
 * there is none. `useCritiques` supplies the stored reviews and the functions that create and
 * delete them; the section itself keeps only which tab is active and which review is open. Both a
 * click on a stored review and a successful run set `opened`, which brings up the dialog.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { CritiqueEligibility, PhotoReviewVariant } from '../../common/services/photoReview.ts';
import { type Translate, useI18n } from '../i18n/index.ts';
import { isAppleDesktop } from '../platform/index.ts';
import { Button, Icon, Segments } from '../ui/index.ts';
import styles from './CritiqueBlock.module.css';
import { CritiqueModal } from './CritiqueModal.tsx';
import { type GetEditedImageBuffer, useCritiques } from './useCritiques.ts';

const VARIANTS = ['original', 'edited'] as const;

interface CritiqueSectionProps {
  /** A display path. */
  filePath: string;
  allowCreation?: boolean;
  defaultVariant?: PhotoReviewVariant;
  /** Draws the still's edit as a JPEG; null when that fails. Left out for a still without an edit. */
  getEditedImageBuffer?: GetEditedImageBuffer;
}

/**
 * Only on the platforms that have the critique. Each still gets a section of its own, so that late answers for another
 * still are dropped.
 */
export const CritiqueBlock = (props: CritiqueSectionProps) =>
  isAppleDesktop() && <CritiqueSection key={props.filePath} {...props} />;

function CritiqueSection(props: CritiqueSectionProps) {
  const { filePath, allowCreation = true, defaultVariant = 'original', getEditedImageBuffer } = props;
  const { t } = useI18n();
  const { critiques, isRunning, error, run, remove } = useCritiques(filePath, getEditedImageBuffer);
  const [variant, setVariant] = useActiveVariant(defaultVariant);
  const [opened, setOpened] = useState<PhotoReviewVariant | null>(null);
  // `opened` holds just the variant, and the review is looked up again on each render. So the
  // dialog shows what `critiques` now contains, and vanishes when that variant is no longer in it.
  const openedReview = opened && critiques?.reviews[opened];
  const named = { variant: t(`critique.${variant}`) };

  // The order of the checks matters. A stored review comes first, so it can be opened even where
  // creation isn't allowed or the still isn't eligible. Then come the reasons why this variant
  // can't be created, and only after them the hint to open the preview.
  function offer() {
    if (!critiques) return <p>…</p>;
    if (critiques.reviews[variant])
      return (
        <Button aria-haspopup="dialog" onClick={() => setOpened(variant)}>
          <Icon shape={Check} />
          {t('critique.variantTitle', named)}
        </Button>
      );
    if (variant === 'edited' && !getEditedImageBuffer) return <p>{t('critique.openEdit')}</p>;
    if (variant === 'original' && !critiques.eligibility?.eligible)
      return <p>{reasonOf(critiques.eligibility, t)}</p>;
    if (!allowCreation) return <p>{t('critique.openPreview')}</p>;
    // The dialog opens only if `run` reports success. The handler keeps the variant of the click,
    // so switching tabs while it runs doesn't change which review opens.
    return (
      <Button disabled={isRunning} onClick={async () => (await run(variant)) && setOpened(variant)}>
        {isRunning ? t('critique.running') : t('critique.run', named)}
      </Button>
    );
  }

  return (
    <section className={styles.critique} aria-label={t('critique.title')}>
      <header>
        <h3>{t('critique.title')}</h3>
        <VariantTabs
          active={variant}
          onChange={setVariant}
          hasReview={(each) => !!critiques?.reviews[each]}
        />
      </header>
      {offer()}
      {error && !openedReview && <p data-error>{error}</p>}
      {openedReview && (
        <CritiqueModal
          review={openedReview}
          isBrimloreEnabled={!!critiques?.isBrimloreEnabled}
          onClose={() => setOpened(null)}
          onRequestDelete={async () => (await remove(openedReview.variant)) && setOpened(null)}
        />
      )}
    </section>
  );
}

/** The variant that the user has chosen. When the host shows the other one, that is chosen instead. */
function useActiveVariant(defaultVariant: PhotoReviewVariant) {
  const [active, setActive] = useState(defaultVariant);
  const [followed, setFollowed] = useState(defaultVariant);
  // Setting state while rendering makes React render again at once, before the old tab is shown;
  // storing the new default first ends the loop. Example: with the default `original`, a user's
  // choice of `edited` survives further renders, until the host passes another default.
  if (followed !== defaultVariant) {
    setFollowed(defaultVariant);
    setActive(defaultVariant);
  }
  return [active, setActive] as const;
}

/**
 * No eligibility at all, or a reason other than these two, ends in the general message. An unknown
 * edge length appears as a question mark.
 */
function reasonOf(eligibility: CritiqueEligibility | null, t: Translate): string {
  if (eligibility?.reason === 'too-small')
    return t('critique.previewSmall', { actual: eligibility.longEdge ?? '?' });
  return t(eligibility?.reason === 'no-preview' ? 'critique.noPreview' : 'critique.unavailable');
}

interface VariantTabsProps {
  active: PhotoReviewVariant;
  onChange: (variant: PhotoReviewVariant) => void;
  hasReview: (variant: PhotoReviewVariant) => boolean;
}

function VariantTabs({ active, onChange, hasReview }: VariantTabsProps) {
  const { t } = useI18n();
  return (
    <Segments>
      {VARIANTS.map((variant) => (
        <button
          key={variant}
          type="button"
          aria-pressed={variant === active}
          onClick={() => onChange(variant)}
        >
          {t(`critique.${variant}`)}
          {hasReview(variant) && <span className={styles.stored}> ●</span>}
        </button>
      ))}
    </Segments>
  );
}
