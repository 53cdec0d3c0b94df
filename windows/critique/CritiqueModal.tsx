/*
 * Shows one stored critique in a dialog: the card image, the texts under their headings, and the
 * measured values. The review arrives as JSON text, which is parsed and normalized to the declared
 * fields on each render, so the markup can rely on their types. Closing and deleting are left to
 * the owner through callbacks.
 */
import type { ReactNode } from 'react';
import { parseJson } from '../../common/base/json.ts';
import { defineRecord, listOf, nullable, numberField, stringField } from '../../common/base/record.ts';
import type { PhotoReview } from '../../common/services/photoReview.ts';
import { useI18n } from '../i18n/index.ts';
import { mediaUrl } from '../platform/index.ts';
import { Button, Dialog } from '../ui/index.ts';
import styles from './CritiqueModal.module.css';
import { HandOnButtons } from './HandOnButtons.tsx';

const texts = listOf(stringField(), { dropsInvalid: true });

/** What the dialog shows of a stored critique. */
const critiqueReview = defineRecord({
  critique: defineRecord({
    overallAssessment: stringField(),
    strengths: texts,
    improvements: texts,
    technicalNote: stringField(),
  }),
  technicalFacts: defineRecord({
    aestheticScore: nullable(numberField()),
    horizonTiltDegrees: nullable(numberField()),
  }),
});

interface CritiqueModalProps {
  review: PhotoReview;
  isBrimloreEnabled: boolean;
  onClose: () => void;
  /**
   * The dialog doesn't close itself after this. `CritiqueSection` closes it once the removal has
   * succeeded, so it stays open when that fails.
   */
  onRequestDelete: () => void;
}

export function CritiqueModal({ review, isBrimloreEnabled, onClose, onRequestDelete }: CritiqueModalProps) {
  const { t } = useI18n();
  const { critique, technicalFacts } = critiqueReview.normalize(parseJson(review.reviewJson));
  // The tilt is appended to the line of the score and so appears only together with one. A score
  // of 0.734 and a tilt of 1.26 read as 0.73 / 1.00 and 1.3°.
  const { aestheticScore: score, horizonTiltDegrees: tilt } = technicalFacts;
  const variant = t(`critique.${review.variant}`);
  return (
    <Dialog
      title={t('critique.title')}
      badge={<span className={styles.variant}>{variant}</span>}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <div className={styles.actions}>
          <HandOnButtons review={review} isBrimloreEnabled={isBrimloreEnabled} />
          <Button kind="danger" onClick={onRequestDelete}>
            {t('critique.deleteVariant', { variant })}
          </Button>
        </div>
      }
    >
      <div className={styles.critique}>
        <img src={mediaUrl(review.critiqueCardPath)} alt={t('critique.cardAlt')} />
        <Topic title={t('critique.overall')}>{critique.overallAssessment}</Topic>
        <Topic title={t('critique.strengths')} tone="good">
          {linesOf('◎', critique.strengths)}
        </Topic>
        <Topic title={t('critique.improvements')} tone="warning">
          {linesOf('△', critique.improvements)}
        </Topic>
        <Topic title={t('critique.technicalNote')}>{critique.technicalNote}</Topic>
        {score !== null && (
          <p className={styles.score}>
            {t('critique.appleAesthetic')}: {score.toFixed(2)} / 1.00
            {tilt !== null && ` | ${t('critique.horizon')}: ${tilt.toFixed(1)}°`}
          </p>
        )}
      </div>
    </Dialog>
  );
}

/**
 * An empty list gives an empty string, which `Topic` replaces with its note.
 */
const linesOf = (mark: string, entries: readonly string[]) =>
  entries.map((entry) => `${mark} ${entry}`).join('\n');

/**
 * The test is for any falsy content, not just null, because a text that is missing from the
 * critique can arrive here as an empty string.
 */
function Topic({ title, tone, children }: { title: string; tone?: 'good' | 'warning'; children: ReactNode }) {
  const { t } = useI18n();
  return (
    <div>
      <h4 data-tone={tone}>{title}</h4>
      <p>{children || <i>{t('critique.notGenerated')}</i>}</p>
    </div>
  );
}
