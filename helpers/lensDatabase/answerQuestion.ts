/*
 * Turns a question about a shot into the lenses that fit it, the corrections that the selected one
 * offers, and a map if a grid size is given. Whatever is thrown on the way becomes a failure
 * answer. The database read last stays in memory for the next question.
 */
import { failureOf } from '../../common/base/outcome.ts';
import { NO_LENS_CORRECTIONS } from '../../common/edit/lens/profile.ts';
import type { Database } from './database.ts';
import { findLenses } from './findLenses.ts';
import { lensModelFor } from './interpolate.ts';
import { buildLensMap } from './lensMap.ts';
import type { FoundLenses, LensAnswer, LensQuestion } from './messages.ts';
import { readDatabase } from './readDatabase.ts';

let kept: { name: string; database: Database } | undefined;

export function answerQuestion(question: LensQuestion): LensAnswer {
  try {
    const name = JSON.stringify(question.database);
    // The whole description is compared, not just the folder, so a change in any part of it causes
    // a new reading. If that throws, the earlier database stays kept under its own name.
    if (kept?.name !== name) kept = { name, database: readDatabase(question.database.folder) };
    return lookUp(kept.database, question);
  } catch (error) {
    return failureOf(error);
  }
}

function lookUp(database: Database, { shot, candidateKey, gridSize }: LensQuestion): FoundLenses {
  const { searchMode, selected, listed, cameraCropFactor } = findLenses(database, shot, candidateKey);
  // Without a selected lens there is no model, hence no corrections and no map.
  const model = selected && lensModelFor(selected.calibrations, shot, cameraCropFactor);
  return {
    ok: true,
    searchMode,
    selected: selected?.candidate ?? null,
    candidates: listed.map(({ candidate }) => candidate),
    availableCorrections: model
      ? {
          distortion: Boolean(model.distortion),
          tca: Boolean(model.tca),
          vignetting: Boolean(model.vignetting),
        }
      : NO_LENS_CORRECTIONS,
    map: model && gridSize ? buildLensMap(model, shot.width, shot.height, gridSize) : null,
  };
}
