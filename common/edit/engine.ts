/** Which engine develops a still. Editor, derived pictures and export all ask here. */

import {
  isDngPath,
  isHeifPath,
  isLibrawRawPath,
  isNefPath,
  isSupportedEditModeRawPath,
} from '../decoding/fileKinds.ts';
import type { InstalledEngines } from '../decoding/rawDecoding.ts';
import type { RawSettings } from '../decoding/rawSettings.ts';
import { canUseAppleRawEdit, canUseNativeHeifEdit } from '../export/platformGates.ts';
import { isReframedByCamera } from './cameraCrop.ts';
import type { CropRect } from './crop.ts';

/** `jpg` edits the picture itself, or a RAW file's embedded preview. */
export const EDIT_ENGINES = ['jpg', 'nikon-sdk', 'libraw', 'apple-raw', 'heif-native'] as const;
export type EditEngine = (typeof EDIT_ENGINES)[number];

/** The engines that this machine has, beside LibRaw. */
export interface EngineOffers extends InstalledEngines {
  nativeHeif: boolean;
}

/** All that the choice of an engine depends on, apart from the edit. */
export interface EngineContext {
  /** For an edit variant, the path of its file. */
  sourcePath: string;
  rawSettings: RawSettings;
  offers: EngineOffers;
}

/** What an edit says of its engine. */
export interface EngineChoice {
  engine: EditEngine | null;
  enginePinned: boolean;
  /** The camera's own crop, where it is known. */
  sourceCropRect?: CropRect | null;
}

export function engineOffersOf({ nikonSdk, appleRaw }: InstalledEngines): EngineOffers {
  return { nikonSdk, appleRaw: appleRaw && canUseAppleRawEdit(), nativeHeif: canUseNativeHeifEdit() };
}

export function isEngineOffered(engine: EditEngine, offers: EngineOffers): boolean {
  if (engine === 'nikon-sdk') return offers.nikonSdk;
  if (engine === 'apple-raw') return offers.appleRaw;
  return engine !== 'heif-native' || offers.nativeHeif;
}

/** The engines that develop RAW files of this kind, installed or not. */
export function rawEnginesFor(path: string): EditEngine[] {
  if (isNefPath(path)) return ['nikon-sdk', 'libraw', 'apple-raw'];
  return isLibrawRawPath(path) ? ['libraw', 'apple-raw'] : [];
}

/** The user's default for Nikon files where it is installed; else the maker's SDK, and without that LibRaw. */
export function resolveSupportedNikonDefaultEngine(
  { nikonDefaultEngine }: RawSettings,
  offers: EngineOffers,
): EditEngine {
  if (isEngineOffered(nikonDefaultEngine, offers)) return nikonDefaultEngine;
  return offers.nikonSdk ? 'nikon-sdk' : 'libraw';
}

/** The engine of a still whose edit names none. */
function computeDefaultEditMode(choice: EngineChoice, context: EngineContext): EditEngine {
  const { sourcePath, rawSettings, offers } = context;
  if (isHeifPath(sourcePath)) return offers.nativeHeif ? 'heif-native' : 'jpg';
  if (!developsRaw(choice, context)) return 'jpg';
  if (isNefPath(sourcePath)) return resolveSupportedNikonDefaultEngine(rawSettings, offers);
  return isLibrawRawPath(sourcePath) ? 'libraw' : 'jpg';
}

/**
 * Whether a RAW file is developed. Where the camera's JPEG lacks more than a narrow border, that happens even if the
 * user has switched developing off, since the edit may show what is missing.
 */
const developsRaw = ({ sourceCropRect }: EngineChoice, { rawSettings }: EngineContext) =>
  rawSettings.developModeEnabled || isReframedByCamera(sourceCropRect);

/** The engine that develops an edit on this machine. */
export function resolveEditMode(choice: EngineChoice, context: EngineContext): EditEngine {
  const { engine, enginePinned, sourceCropRect } = choice;
  const { sourcePath, offers } = context;
  const rawEngines = developsRaw(choice, context) ? rawEnginesFor(sourcePath) : [];
  const mayPinJpeg = rawEngines.length > 0 && !isReframedByCamera(sourceCropRect);
  if (engine === 'jpg' && enginePinned && mayPinJpeg) return 'jpg';
  if (engine && rawEngines.includes(engine)) {
    if (isEngineOffered(engine, offers)) return engine;
    if (engine === 'nikon-sdk') return 'libraw';
  }
  return computeDefaultEditMode(choice, context);
}

/** What is stored of the engine. A choice that this machine can't honour stays as it is, for the machine that can. */
export function engineChoiceToStore(choice: EngineChoice, context: EngineContext): EngineChoice {
  const { engine, enginePinned } = choice;
  const { sourcePath, offers } = context;
  if (engine && rawEnginesFor(sourcePath).includes(engine) && !isEngineOffered(engine, offers))
    return { engine, enginePinned };

  const inForce = resolveEditMode(choice, context);
  const couldBeDeveloped = isSupportedEditModeRawPath(sourcePath) || isHeifPath(sourcePath);
  const wasChosen = enginePinned || (engine !== null && engine !== 'jpg');
  if (inForce === 'jpg' && couldBeDeveloped && !wasChosen) return { engine: null, enginePinned: false };
  return { engine: inForce, enginePinned: inForce !== computeDefaultEditMode(choice, context) };
}

const ENGINE_TEXTS = {
  jpg: { label: 'JPG', topic: 'jpg' },
  'nikon-sdk': { label: 'Nikon SDK', topic: 'nikon' },
  libraw: { label: 'LibRaw', topic: 'libraw' },
  dng: { label: 'DNG', topic: 'dng' },
  'apple-raw': { label: 'Apple RAW', topic: 'appleRaw' },
  'heif-native': { label: 'HIF 10bit', topic: 'heif' },
} as const;

const textsOf = (engine: EditEngine, path: string) =>
  ENGINE_TEXTS[engine === 'libraw' && isDngPath(path) ? 'dng' : engine];

/** The engine's short name, which is the same in every language. */
export const getEditModeDisplayLabel = (engine: EditEngine, path: string): string =>
  textsOf(engine, path).label;

/** Message keys. */
export function getEditModeFeatureText(engine: EditEngine, path: string) {
  const { topic } = textsOf(engine, path);
  return { badge: `edit.engine.${topic}.badge`, description: `edit.engine.${topic}.description` } as const;
}

/** Names the engine that takes over when Apple RAW can't develop a file. */
export function getAppleRawFallbackLabel(engine: EditEngine): string {
  if (engine === 'libraw') return 'LibRaw / DNG';
  return ENGINE_TEXTS[engine === 'nikon-sdk' ? engine : 'jpg'].label;
}
