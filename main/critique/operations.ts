/*
 * Registers the calls by which the windows read, run, copy, delete and send critiques. A variant
 * that comes from a window goes through `coerceVariant` before it is used. Running, copying and
 * deleting answer with an outcome, so that a failure reaches the window as data; the other calls
 * pass their results on as they are.
 */
import { handle, type Page } from '../../bridge/main/index.ts';
import { failureOf, type Outcome } from '../../common/base/outcome.ts';
import { normalizePhotoReviewVariant as coerceVariant } from '../../common/services/photoReview.ts';
import { getAllPhotoReviewPaths, getPhotoReview } from '../store/index.ts';
import { checkBrimloreConnection, sendToBrimlore } from './brimlore.ts';
import type { CritiqueHost } from './critiqueHost.ts';
import { runCritique } from './runCritique.ts';
import {
  getBrimloreSettings,
  getBrimloreUrl,
  resolveCritiqueLanguage,
  setBrimloreSettings,
  setCritiqueLanguage,
} from './settings.ts';
import { checkEligibility } from './sourcePicture.ts';
import { copyCritique, deleteCritique } from './storedCritiques.ts';

const OK = { ok: true } as const;

const reviewOf = (filePath: string, variant: unknown) => getPhotoReview(filePath, coerceVariant(variant));

export function registerPhotoReviewIPC(host: CritiqueHost): void {
  // A function, so that each run goes by the language that is set at that moment.
  const language = () => resolveCritiqueLanguage(host.locale());
  // Looks up the critique inside the work given to `outcomeOf`, so that a failure of the store
  // becomes an outcome too.
  const copy = (part: 'text' | 'image' | 'card') => (_page: Page, filePath: string, variant: unknown) =>
    outcomeOf(() => copyCritique(host, reviewOf(filePath, variant), part));

  handle('photoReviewGet', (_page, filePath, variant) => reviewOf(filePath, variant));
  handle('photoReviewListPaths', getAllPhotoReviewPaths);
  handle('photoReviewCheckEligible', (_page, filePath) => checkEligibility(filePath));
  // Doesn't use `outcomeOf`, because success has to carry the new row.
  handle('photoReviewRun', (_page, filePath, variant, editedBuffer) =>
    runCritique({ filePath, variant: coerceVariant(variant), editedBuffer, language: language() }).then(
      (row) => ({ ...OK, row }),
      failureOf,
    ),
  );
  handle('photoReviewDelete', (_page, filePath, variant) =>
    outcomeOf(() => deleteCritique(filePath, coerceVariant(variant))),
  );
  handle('photoReviewCopyText', copy('text'));
  handle('photoReviewCopyImage', copy('image'));
  handle('photoReviewCopyCard', copy('card'));

  handle('photoReviewGetLanguage', language);
  handle('photoReviewSetLanguage', (_page, chosen) => {
    setCritiqueLanguage(chosen);
    return OK;
  });
  registerBrimloreOperations(host);
}

function registerBrimloreOperations({ brimloreToken }: CritiqueHost): void {
  handle('photoReviewGetBrimloreSettings', () => getBrimloreSettings(brimloreToken));
  handle('photoReviewSetBrimloreSettings', async (_page, settings) => {
    // Awaited, so that the window hears OK only once the settings are stored. A failure here
    // rejects the call.
    await setBrimloreSettings(brimloreToken, settings);
    return OK;
  });
  // Tries the stored address, so a newly typed one has to be saved first.
  handle('photoReviewCheckBrimloreConnection', () => checkBrimloreConnection(getBrimloreUrl()));
  // Settings and token are read anew for each critique, so a change counts from the next one on.
  handle('photoReviewSendToBrimlore', async (_page, filePath, variant) =>
    sendToBrimlore(reviewOf(filePath, variant), await getBrimloreSettings(brimloreToken)),
  );
}

async function outcomeOf(work: () => Promise<void>): Promise<Outcome> {
  try {
    // Without `await`, a rejection would get past the `catch`.
    await work();
    return OK;
  } catch (error) {
    return failureOf(error);
  }
}
