import { useTransition } from 'react';
import { messageOf } from '../../common/base/errors.ts';
import { failureOf } from '../../common/base/outcome.ts';
import type { PhotoReview } from '../../common/services/photoReview.ts';
import { useI18n } from '../i18n/index.ts';
import { Button } from '../ui/index.ts';
import { showCritiqueToast } from './critiqueToast.ts';

const COPIES = [
  { operation: 'photoReviewCopyText', label: 'critique.copyText', done: 'critique.textCopied' },
  { operation: 'photoReviewCopyImage', label: 'critique.copyImage', done: 'critique.imageCopied' },
  { operation: 'photoReviewCopyCard', label: 'critique.copyCard', done: 'critique.cardCopied' },
] as const;

/** Copies a critique to the clipboard, or sends it to Brimlore. */
export function HandOnButtons({
  review,
  isBrimloreEnabled,
}: {
  review: PhotoReview;
  isBrimloreEnabled: boolean;
}) {
  const { t } = useI18n();
  const [isSending, startSending] = useTransition();

  async function copy({ operation, done }: (typeof COPIES)[number]) {
    const answer = await window.vexaAPI[operation](review.filePath, review.variant).catch(failureOf);
    if (answer.ok) showCritiqueToast('success', t(done));
    else showCritiqueToast('error', answer.error || t('critique.copyFailed'));
  }
  return (
    <>
      <div>
        {COPIES.map((each) => (
          <Button key={each.label} onClick={() => copy(each)}>
            {t(each.label)}
          </Button>
        ))}
      </div>
      {isBrimloreEnabled && (
        <Button disabled={isSending} onClick={() => startSending(() => sendToBrimlore(review))}>
          {t('critique.sendBrimlore')}
        </Button>
      )}
    </>
  );
}

async function sendToBrimlore({ filePath, variant }: PhotoReview): Promise<void> {
  try {
    const { status, message } = await window.vexaAPI.photoReviewSendToBrimlore(filePath, variant);
    if (status === 'sent') showCritiqueToast('success', message);
    else showCritiqueToast(status === 'duplicate' ? 'info' : 'error', message);
  } catch (error) {
    showCritiqueToast('error', messageOf(error));
  }
}
