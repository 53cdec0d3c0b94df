import { existsSync } from 'node:fs';
import { clamp } from 'es-toolkit';
import type {
  LensfunProbeRequest,
  LensfunProbeResult,
  LensfunResolveRequest,
  LensfunResolveResult,
} from '../../../common/decoding/lensDatabase.ts';
import { DEFAULT_GRID_SIZE, NO_LENS_CORRECTIONS } from '../../../common/edit/lens/profile.ts';
import type { FoundLenses, LensAnswer, LensQuestion, Shot } from '../../../helpers/lensDatabase/messages.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { HelperPool, helperScript } from '../../programs/index.ts';
import { withLensDatabase } from './databaseFolder.ts';

/** Stand-ins that let a shot with incomplete metadata still get a list of lenses. */
const USUAL_FOCAL_LENGTH = 50;
const USUAL_APERTURE = 5.6;
/** In metres. Few cameras record it. */
const USUAL_DISTANCE = 10;
/** Far finer than any lens needs; it bounds the size of an answer. */
const MAX_GRID_SIZE = 513;
const TIMEOUT_MS = 15_000;

const script = helperScript('lensDatabase');
// The helper outlasts the pause between two photos, since a new one has to read the database again.
const helper = new HelperPool<LensQuestion, LensAnswer>(script, { size: 1, idleMs: 300_000 });

interface Failure {
  ok: false;
  searchMode: string;
  error: string;
}

/** The lenses that a shot may have been taken with. Rejects when the helper program gives no answer. */
export async function probeLens(request: LensfunProbeRequest): Promise<LensfunProbeResult> {
  const { probeFailed } = getCurrentMainMessages().lensfun;
  const found = await ask({ shot: shotOf(request) }, { searchMode: 'probe-error', error: probeFailed });
  const selected = found.ok && request.cameraModel && hasLensSettings(request) ? found.selected : null;
  const automatic = {
    autoSelectedCandidateKey: selected?.key ?? null,
    autoSelectedCandidateLabel: selected?.label ?? null,
  };
  if (!found.ok) return { ...found, ...automatic, candidates: [], availableCorrections: NO_LENS_CORRECTIONS };
  const { candidates, availableCorrections, searchMode } = found;
  return { ok: true, ...automatic, candidates, availableCorrections, searchMode };
}

/**
 * The map of the lens that is asked for, or else of the one that a probe selects. Rejects when the helper program gives
 * no answer, so that it isn't taken for a lens without a map.
 */
export async function resolveLens(request: LensfunResolveRequest): Promise<LensfunResolveResult> {
  const { cameraLensMetadataIncomplete, resolveFailed } = getCurrentMainMessages().lensfun;
  const gridSize = clamp(Math.round(request.gridSize ?? DEFAULT_GRID_SIZE) || 0, 2, MAX_GRID_SIZE);
  const question = { shot: shotOf(request), candidateKey: request.candidateKey, gridSize };
  const found = hasLensSettings(request)
    ? await ask(question, { searchMode: 'resolve-error', error: resolveFailed })
    : failure('insufficient-metadata', cameraLensMetadataIncomplete);

  const nothing = {
    candidateKey: null,
    candidateLabel: null,
    availableCorrections: NO_LENS_CORRECTIONS,
    profile: null,
  };
  if (!found.ok) return { ...nothing, ...found };
  const { selected, map, availableCorrections, searchMode } = found;
  if (!selected || !map) return { ...nothing, ok: true, searchMode };
  const lens = { candidateKey: selected.key, candidateLabel: selected.label, availableCorrections };
  const profile = { ...lens, width: request.width, height: request.height, ...map };
  return { ok: true, ...lens, searchMode, profile };
}

const failure = (searchMode: string, error: string): Failure => ({ ok: false, searchMode, error });

function ask(
  question: Omit<LensQuestion, 'database'>,
  ifFailed: Omit<Failure, 'ok'>,
): Promise<FoundLenses | Failure> {
  const messages = getCurrentMainMessages().lensfun;
  return withLensDatabase(async (database) => {
    if (!existsSync(script)) return failure('unavailable', messages.probeHelperNotFound);
    if (!database) return failure('unavailable', messages.databaseNotFound);
    if (!(question.shot.width > 0 && question.shot.height > 0))
      return failure('insufficient-metadata', messages.imageMetadataIncomplete);
    const askHelper = () => helper.ask({ ...question, database }, { timeoutMs: TIMEOUT_MS });
    // The system may have ended the program for reasons of its own. A new one then answers.
    const answer = await askHelper()
      .catch(askHelper)
      .catch((cause) => {
        throw new Error(messages.noAnswer, { cause });
      });
    if (answer.ok) return answer;
    console.warn('[lensfun]', answer.error);
    return failure(ifFailed.searchMode, answer.error || ifFailed.error);
  });
}

function shotOf({
  cameraMake,
  cameraModel,
  lensModel,
  focalLength,
  aperture,
  width,
  height,
}: LensfunProbeRequest): Shot {
  return {
    cameraMake,
    cameraModel,
    lensModel,
    focalLength: numberIn(focalLength) ?? USUAL_FOCAL_LENGTH,
    aperture: numberIn(aperture) ?? USUAL_APERTURE,
    distance: USUAL_DISTANCE,
    width,
    height,
  };
}

const hasLensSettings = ({ focalLength, aperture }: LensfunProbeRequest) =>
  numberIn(focalLength) !== null && numberIn(aperture) !== null;

/** The positive number in a text such as "24 mm" or "f/2.8". */
function numberIn(text: string | null): number | null {
  const number = Number(text?.match(/-?\d+(\.\d+)?/)?.[0]);
  return number > 0 ? number : null;
}
