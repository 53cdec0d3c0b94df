/** Turns the lens data that a camera has written into a RAW file into a lens map. */
import { isNotNil } from 'es-toolkit';
import { type CameraMaker, cameraMakerOf } from '../../../metadata/cameraMakers.ts';
import { buildLensMaps, CORRECTED_FLAG, DEFAULT_GRID_SIZE, type LensCorrectionProfile } from '../profile.ts';
import { parseCanonLensCorrectionModel } from './canon.ts';
import { parseFujiLensCorrectionModel } from './fujifilm.ts';
import { parseNikonLensCorrectionModel } from './nikon.ts';
import { parsePanasonicDistortionModel } from './panasonic.ts';
import { type RadialModel, TINY_RADIUS } from './radialModel.ts';
import { parseSonyLensCorrectionModel } from './sony.ts';
import type { EmbeddedLensCorrectionMetadata } from './status.ts';

/** Which corrections a file's data allow. Distortion includes colour fringes. */
export interface EmbeddedLensCorrectionAvailability {
  distortion: boolean;
  vignette: boolean;
}

interface Family {
  key: string;
  name: string;
  parse: (metadata: EmbeddedLensCorrectionMetadata) => RadialModel | null;
}

const PANASONIC: Family = { key: 'panasonic', name: 'Panasonic', parse: parsePanasonicDistortionModel };

/** How each maker's lens correction data is read. Null for makers whose data can't be used. */
const FAMILIES: Record<CameraMaker, Family | null> = {
  canon: { key: 'canon', name: 'Canon', parse: parseCanonLensCorrectionModel },
  fujifilm: { key: 'fuji', name: 'FUJIFILM', parse: parseFujiLensCorrectionModel },
  leica: PANASONIC,
  nikon: { key: 'nikon', name: 'Nikon', parse: parseNikonLensCorrectionModel },
  olympus: null,
  panasonic: PANASONIC,
  pentax: null,
  ricoh: null,
  sony: { key: 'sony', name: 'Sony', parse: parseSonyLensCorrectionModel },
};

function familyOf(metadata: EmbeddedLensCorrectionMetadata): Family | null {
  const maker = cameraMakerOf(metadata.cameraMake);
  if (maker && maker !== 'nikon') return FAMILIES[maker];
  return isNikonLikeSource(metadata) ? FAMILIES.nikon : null;
}

/** Without a make, Nikon's switches mark a Nikon's file, unless the numbers are plainly Canon's. */
function isNikonLikeSource(metadata: EmbeddedLensCorrectionMetadata): boolean {
  if (parseCanonLensCorrectionModel(metadata)) return false;
  return (
    /NIKON/i.test(metadata.cameraMake ?? '') ||
    isNotNil(metadata.autoDistortionControl ?? metadata.vignetteControl) ||
    Boolean(metadata.embeddedVignetteCoefficients?.length)
  );
}

export function getEmbeddedLensCorrectionAvailability(
  metadata: EmbeddedLensCorrectionMetadata | null,
): EmbeddedLensCorrectionAvailability {
  const model = metadata && familyOf(metadata)?.parse(metadata);
  return { distortion: Boolean(model?.sourceRadius ?? model?.fringes), vignette: Boolean(model?.gain) };
}

/** For a decoded source of this size. Null when nothing is both switched on and allowed by the data. */
export function buildEmbeddedLensCorrectionProfile(
  metadata: EmbeddedLensCorrectionMetadata | null,
  width: number,
  height: number,
  gridSize = DEFAULT_GRID_SIZE,
  { distortionEnabled = true, vignetteEnabled = true } = {},
): LensCorrectionProfile | null {
  const family = metadata && familyOf(metadata);
  const parsed = metadata && family?.parse(metadata);
  if (!family || !parsed || width <= 1 || height <= 1 || gridSize < 2) return null;
  const model: RadialModel = {
    sourceRadius: distortionEnabled ? parsed.sourceRadius : null,
    fringes: distortionEnabled ? parsed.fringes : null,
    gain: vignetteEnabled ? parsed.gain : null,
  };
  const distortion = Boolean(model.sourceRadius ?? model.fringes);
  if (!distortion && !model.gain) return null;
  return {
    candidateKey: `${family.key}-embedded`,
    candidateLabel: `${family.name} Embedded`,
    ...sampleRadialModel(model, width, height, gridSize),
    availableCorrections: { distortion, tca: Boolean(model.fringes), vignetting: Boolean(model.gain) },
  };
}

/** The outer nodes lie on the centres of the outer pixels. */
function sampleRadialModel(model: RadialModel, width: number, height: number, gridSize: number) {
  const halfDiagonal = Math.max(Math.hypot(width - 1, height - 1) / 2, 1);
  return buildLensMaps(gridSize, (u, v) => {
    const right = (u - 0.5) * (width - 1);
    const down = (v - 0.5) * (height - 1);
    const radius = Math.hypot(right, down) / halfDiagonal;
    const positionAt = (sourceRadius: number): [number, number] => {
      const scale = radius > TINY_RADIUS ? sourceRadius / radius : 1;
      return [0.5 + (right * scale) / width, 0.5 + (down * scale) / height];
    };
    const green = model.sourceRadius?.(radius) ?? radius;
    const [red, blue] = model.fringes?.(radius) ?? [1, 1];
    return {
      mapA: [...positionAt(green * red), ...positionAt(green)],
      mapB: [...positionAt(green * blue), model.gain?.(green, radius) ?? 1, CORRECTED_FLAG],
    };
  });
}
