import type { Outcome } from '../../common/base/outcome.ts';
import type {
  BrimloreChange,
  BrimloreCheckResult,
  BrimloreSendResult,
  BrimloreSettings,
  CritiqueEligibility,
  CritiqueLanguage,
  PhotoReview,
  PhotoReviewVariant,
} from '../../common/services/photoReview.ts';
import { request, shapedRequest } from './kinds.ts';

type Named = [filePath: string, variant?: PhotoReviewVariant | null];
type OneOfTwo = [filePath: string, variant: PhotoReviewVariant];
type EditedPicture = [editedBuffer?: Uint8Array];

/** A critique is of the shot as it is unless the edited picture is asked for. */
const withVariant = (filePath: string, variant?: PhotoReviewVariant | null): OneOfTwo => [
  filePath,
  variant ?? 'original',
];

export const photoCritique = {
  photoReviewGet: shapedRequest<Named, OneOfTwo, PhotoReview | null>('photo-review:get', withVariant),
  photoReviewListPaths: request<[], string[]>('photo-review:list-paths'),
  photoReviewRun: shapedRequest<
    [...Named, ...EditedPicture],
    [...OneOfTwo, ...EditedPicture],
    Outcome<{ ok: true; row: PhotoReview }>
  >('photo-review:run', (filePath, variant, editedBuffer) => [
    ...withVariant(filePath, variant),
    editedBuffer,
  ]),
  photoReviewDelete: shapedRequest<Named, OneOfTwo, Outcome>('photo-review:delete', withVariant),
  photoReviewCheckEligible: request<[filePath: string], CritiqueEligibility>('photo-review:check-eligible'),

  photoReviewCopyText: shapedRequest<Named, OneOfTwo, Outcome>('photo-review:copy-text', withVariant),
  photoReviewCopyImage: shapedRequest<Named, OneOfTwo, Outcome>('photo-review:copy-image', withVariant),
  photoReviewCopyCard: shapedRequest<Named, OneOfTwo, Outcome>('photo-review:copy-card', withVariant),

  photoReviewSendToBrimlore: shapedRequest<Named, OneOfTwo, BrimloreSendResult>(
    'photo-review:send-to-brimlore',
    withVariant,
  ),
  photoReviewCheckBrimloreConnection: request<[], BrimloreCheckResult>(
    'photo-review:check-brimlore-connection',
  ),
  photoReviewGetBrimloreSettings: request<[], BrimloreSettings>('photo-review:get-brimlore-settings'),
  photoReviewSetBrimloreSettings: request<[settings: BrimloreChange], { ok: true }>(
    'photo-review:set-brimlore-settings',
  ),
  photoReviewGetLanguage: request<[], CritiqueLanguage>('photo-review:get-language'),
  photoReviewSetLanguage: request<[lang: string], { ok: true }>('photo-review:set-language'),
};
