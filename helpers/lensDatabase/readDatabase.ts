/*
 * Reads a folder of XML lens files into one Database of cameras, lenses and mount compatibilities.
 * readDatabase goes through the files one by one and lets addFile append to the shared lists, so a
 * file that can't be parsed or is refused adds nothing. The readers of cameras, lenses and
 * measurements return lists, which flatMap joins, so an unusable entry vanishes without an error.
 * Numbers are checked where they are read, and the checks are written so that NaN fails them too.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { parseXml, XmlElement } from '@rgrove/parse-xml';
import { messageOf } from '../../common/base/errors.ts';
import {
  type Calibration,
  type Camera,
  type Database,
  DISTORTION_FORMULAS,
  type Lens,
  type Measurement,
  type Range,
  TCA_FORMULAS,
  VIGNETTING_FORMULAS,
} from './database.ts';
import { parseLensName } from './lensName.ts';

const NEWEST_FORMAT = 2;
const USUAL_ASPECT_RATIO = 1.5;

/** A file that can't be read costs only its own lenses. Throws when no lens is left. */
export function readDatabase(folder: string): Database {
  const files = readdirSync(folder).filter((name) => name.toLowerCase().endsWith('.xml'));
  const database: Database = { cameras: [], lenses: [], adaptableMounts: new Map() };
  // Sorted, because the order of the files decides the order of cameras and lenses, and readdir
  // promises none.
  for (const file of files.sort()) {
    try {
      addFile(database, readFileSync(path.join(folder, file), 'utf8'));
    } catch (error) {
      console.warn(`[lensfun] ${file} was left out:`, messageOf(error));
    }
  }
  if (database.lenses.length === 0) throw new Error(`No lens could be read from ${folder}`);
  return database;
}

function addFile({ cameras, lenses, adaptableMounts }: Database, xml: string): void {
  const { root } = parseXml(xml, { ignoreUndefinedEntities: true });
  if (root?.name !== 'lensdatabase') throw new Error('It is no lens database');
  // A root without a version gives NaN, which is not greater than 2, so such a file is still read.
  if (Number(root.attributes.version) > NEWEST_FORMAT) throw new Error('Its format is too new');
  for (const mount of childrenOf(root, 'mount')) {
    const name = textOf(mount, 'name');
    // Several files may describe one mount: the compatible mounts add up instead of replacing the
    // earlier ones.
    adaptableMounts.set(name, [...(adaptableMounts.get(name) ?? []), ...textsOf(mount, 'compat')]);
  }
  cameras.push(...childrenOf(root, 'camera').flatMap(readCamera));
  lenses.push(...childrenOf(root, 'lens').flatMap(readLens));
}

function readCamera(camera: XmlElement): Camera[] {
  const cropFactor = Number(textOf(camera, 'cropfactor'));
  // Negated instead of "<= 0", so that NaN from a text that is no number is dropped as well.
  if (!(cropFactor > 0)) return [];
  return [
    {
      maker: textOf(camera, 'maker'),
      model: textOf(camera, 'model'),
      mount: textOf(camera, 'mount'),
      cropFactor,
      isVariant: textOf(camera, 'variant') !== '',
    },
  ];
}

/** Nothing for a lens without a measurement that we can use. */
function readLens(lens: XmlElement): Lens[] {
  const measured = childrenOf(lens, 'calibration')
    .map((calibration) => readCalibration(calibration, lens))
    .filter((calibration) => calibration.cropFactor > 0 && focalLengthsOf(calibration).length > 0);
  if (measured.length === 0) return [];

  // Some of Nikon's lenses are there a second time, with the number that cameras know them by.
  const model = textOf(lens, 'model').replace(/^(Nikon .*) \d{2,3}$/, '$1');
  const name = parseLensName(model);
  // Counts only for a lens without a focal element: named 24-70 mm but measured from 24 to 98 mm,
  // it gets the range 24 to 98.
  const measuredAt = measured.flatMap(focalLengthsOf);
  // With a converter, the name gives the range of the lens alone.
  const focalRange = rangeOf(lens, 'focal') ?? spanOf([...(name.focalRange ?? []), ...measuredAt]);
  return [
    {
      maker: textOf(lens, 'maker'),
      model,
      name,
      mounts: textsOf(lens, 'mount'),
      focalRange,
      apertureRange: rangeOf(lens, 'aperture') ?? name.apertureRange ?? [0, 0],
      calibrations: measured.map((calibration) => ({ ...calibration, focalRange })),
    },
  ];
}

/**
 * The focal range is settled only after all calibrations of a lens have been read; readLens adds
 * it then.
 */
type Measurements = Omit<Calibration, 'focalRange'>;

const focalLengthsOf = ({ distortion, tca, vignetting }: Measurements) =>
  [...distortion, ...tca, ...vignetting].map(({ focalLength }) => focalLength);

/**
 * Needs at least one number, since an empty list would give [Infinity, -Infinity]. Both callers
 * check that first.
 */
const spanOf = (numbers: number[]): Range => [Math.min(...numbers), Math.max(...numbers)];

/** Format 2 may describe the sensor at the calibration; otherwise the lens does. */
function readCalibration(calibration: XmlElement, lens: XmlElement): Measurements {
  const ofSensor = (name: string) => calibration.attributes[name] ?? textOf(lens, name);
  // "3:2" gives 1.5, and so does a plain "1.5", whose short side defaults to 1. Anything that
  // yields no two positive numbers falls back to the usual ratio.
  const [long = 0, short = 1] = ofSensor('aspect-ratio').split(':').map(Number);
  const center = childrenOf(lens, 'center')[0]?.attributes;
  return {
    cropFactor: Number(ofSensor('cropfactor')),
    aspectRatio: long > 0 && short > 0 ? long / short : USUAL_ASPECT_RATIO,
    center: { x: Number(center?.x) || 0, y: Number(center?.y) || 0 },
    distortion: childrenOf(calibration, 'distortion').flatMap((each) =>
      readMeasurement(each, DISTORTION_FORMULAS),
    ),
    tca: childrenOf(calibration, 'tca').flatMap((each) => readMeasurement(each, TCA_FORMULAS)),
    vignetting: childrenOf(calibration, 'vignetting').flatMap((each) => {
      const aperture = Number(each.attributes.aperture);
      const distance = Number(each.attributes.distance);
      // A vignetting measurement holds for one aperture and distance, so it is useless without
      // both.
      if (!(aperture > 0 && distance > 0)) return [];
      return readMeasurement(each, VIGNETTING_FORMULAS).map((found) => ({ ...found, aperture, distance }));
    }),
  };
}

/** Nothing for a formula that we don't know, or with a term that is no number. */
function readMeasurement<Formula extends string>(
  { attributes }: XmlElement,
  formulas: Record<Formula, Record<string, number>>,
): Measurement<Formula>[] {
  // Looks at own keys only: an inherited name such as "toString" must not pass for a formula.
  const isKnown = (name = ''): name is Formula => Object.hasOwn(formulas, name);
  const formula = attributes.model;
  if (!isKnown(formula)) return [];
  const focalLength = Number(attributes.focal);
  // The terms follow the key order of the formula's entry, and lensMap.ts picks them apart by
  // position. An attribute that is absent takes the default given there.
  const terms = Object.entries(formulas[formula]).map(([name, absent]) => Number(attributes[name] ?? absent));
  return focalLength > 0 && terms.every(Number.isFinite) ? [{ formula, focalLength, terms }] : [];
}

function rangeOf(lens: XmlElement, name: string): Range | null {
  const { value, min, max } = childrenOf(lens, name)[0]?.attributes ?? {};
  // A value of 50 gives [50, 50], a min of 24 with a max of 70 gives [24, 70]. Absent attributes
  // become NaN and fall out.
  const ends = [value, min, max].map(Number).filter((end) => end > 0);
  return ends.length > 0 ? spanOf(ends) : null;
}

/**
 * Looks at direct children only. The first filter drops text nodes and narrows the type, so that
 * the second can read the name.
 */
const childrenOf = (parent: XmlElement, name: string) =>
  parent.children.filter((child) => child instanceof XmlElement).filter((child) => child.name === name);

/** Without the translations: cameras write what the untranslated names say. */
const textsOf = (parent: XmlElement, name: string) =>
  childrenOf(parent, name)
    .filter(({ attributes }) => !attributes.lang)
    .map(({ text }) => text.trim());

const textOf = (parent: XmlElement, name: string) => textsOf(parent, name)[0] ?? '';
