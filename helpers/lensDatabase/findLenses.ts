/** Which lenses a shot may have been taken with. A wrong correction is worse than none, so in doubt none is selected. */
import { maxBy, minBy, sortBy } from 'es-toolkit';
import type { LensCandidate } from '../../common/decoding/lensDatabase.ts';
import type { Calibration, Camera, Database, Lens } from './database.ts';
import { isMereDescription, type LensName, matchLensName, parseLensName, wordsOf } from './lensName.ts';
import type { FoundLenses, Shot } from './messages.ts';

/** All entries of one lens. */
interface FittingLens {
  candidate: LensCandidate;
  calibrations: Calibration[];
  isNamedCompletely: boolean;
}

interface Search {
  searchMode: FoundLenses['searchMode'];
  selected: FittingLens | null;
  listed: FittingLens[];
  /** Null for a camera that the database lacks. */
  cameraCropFactor: number | null;
}

/** A measurement says nothing about what lies outside its sensor, but sensors of one format differ by a little. */
const MIN_CROP_RATIO = 0.96;
const FOCAL_TOLERANCE = 0.03;

export function findLenses(database: Database, shot: Shot, candidateKey?: string | null): Search {
  const camera = findCamera(database, shot);
  const name = shot.lensModel?.trim() ? parseLensName(shot.lensModel) : null;
  const fitting = sortBy(fittingLenses(database, camera, shot, name), [({ candidate }) => -candidate.score]);
  const searchMode = camera && hasFixedLens(camera) ? 'fixed-lens' : name ? 'lens-model' : 'camera';

  // Without the size of the sensor even the right lens may be corrected wrongly.
  const automatic = !camera
    ? null
    : hasFixedLens(camera)
      ? bareLens(fitting)
      : name && namedLens(fitting, name);
  const selected = fitting.find(({ candidate }) => candidate.key === candidateKey) ?? automatic;
  // Once the name is found, the other lenses are offered too, for the case that it misleads.
  const isUnknown = searchMode === 'lens-model' && !fitting.some(({ candidate }) => candidate.score > 0);
  const others = isUnknown ? [] : fitting.filter((lens) => lens !== selected);
  return {
    searchMode,
    selected,
    listed: selected ? [selected, ...others] : others,
    cameraCropFactor: camera?.cropFactor ?? null,
  };
}

/** The database gives each built-in lens a mount of its own, whose name begins in lower case. */
const hasFixedLens = ({ mount }: Camera) => /^[a-z]/.test(mount);

/** A built-in lens can have further entries for its use with a converter. These have longer names. */
function bareLens(lenses: FittingLens[]): FittingLens | null {
  return minBy(lenses, ({ candidate }) => candidate.model.replace('(Standard)', '').length) ?? null;
}

/** The lenses come best first. A mere description must fit a single one. */
function namedLens(lenses: FittingLens[], name: LensName): FittingLens | null {
  const [best = null, second] = lenses.filter(({ isNamedCompletely }) => isNamedCompletely);
  if (!best || !second) return best;
  return !isMereDescription(name) && best.candidate.score > second.candidate.score ? best : null;
}

function findCamera({ cameras }: Database, { cameraMake, cameraModel }: Shot): Camera | null {
  const model = wordsOf(cameraModel ?? '');
  // Pentax cameras name Ricoh as their maker, and their brand in the model.
  const brands = [wordsOf(cameraMake ?? '')[0], model[0]];
  const withoutBrand = (words: string[], brand?: string) => words.filter((word) => word !== brand).join('');
  const found = cameras.filter((camera) => {
    const [brand] = wordsOf(camera.maker);
    return (
      brands.includes(brand) && withoutBrand(wordsOf(camera.model), brand) === withoutBrand(model, brand)
    );
  });
  return found.find(({ isVariant }) => !isVariant) ?? found[0] ?? null;
}

function fittingLenses(
  database: Database,
  camera: Camera | null,
  shot: Shot,
  name: LensName | null,
): FittingLens[] {
  const mounts = camera && [camera.mount, ...(database.adaptableMounts.get(camera.mount) ?? [])];
  const coversSensor = ({ cropFactor }: Calibration) =>
    !camera || camera.cropFactor / cropFactor >= MIN_CROP_RATIO;
  const entries = database.lenses
    .filter((lens) => !mounts || lens.mounts.some((mount) => mounts.includes(mount)))
    // A built-in lens fits in any case: some cameras count its focal length in another way.
    .filter((lens) => (camera && hasFixedLens(camera)) || hasFocalLength(lens, shot.focalLength))
    .map((lens) => ({ ...lens, calibrations: lens.calibrations.filter(coversSensor) }))
    .filter(({ calibrations }) => calibrations.length > 0);
  return [...Map.groupBy(entries, keyOf).values()].flatMap((same) => joinEntries(same, name));
}

const hasFocalLength = ({ focalRange: [min, max] }: Lens, focalLength: number) =>
  focalLength >= min * (1 - FOCAL_TOLERANCE) && focalLength <= max * (1 + FOCAL_TOLERANCE);

/** Edits store it, so it holds nothing that changes with the camera or with a newer database. */
const keyOf = ({ maker, model }: Lens) => `${maker}|${model}`.toLowerCase();

function joinEntries(entries: Lens[], name: LensName | null): FittingLens[] {
  const calibrations = entries.flatMap((entry) => entry.calibrations);
  const closest = maxBy(calibrations, ({ cropFactor }) => cropFactor);
  const [lens] = entries;
  if (!lens || !closest) return [];
  const match = name && matchLensName(name, lens.name, lens.maker);
  const repeatsMaker = lens.model.toLowerCase().startsWith(`${lens.maker.toLowerCase()} `);
  const model = repeatsMaker ? lens.model.slice(lens.maker.length + 1) : lens.model;
  const candidate: LensCandidate = {
    key: keyOf(lens),
    label: `${lens.maker} ${model}`.trim(),
    maker: lens.maker,
    model,
    minFocal: lens.focalRange[0],
    maxFocal: lens.focalRange[1],
    minAperture: lens.apertureRange[0],
    maxAperture: lens.apertureRange[1],
    cropFactor: closest.cropFactor,
    score: Math.round(100 * (match?.score ?? 0)),
  };
  return [{ candidate, calibrations, isNamedCompletely: match?.isComplete ?? false }];
}
