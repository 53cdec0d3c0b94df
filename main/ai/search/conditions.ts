import {
  booleanField,
  defineRecord,
  type Infer,
  listOf,
  numberField,
  stringField,
} from '../../../common/base/record.ts';
import type { SearchVocabulary } from '../../store/index.ts';
import {
  CAMERA_HINTS,
  CAT_WORDS,
  CHILD_HINTS,
  DOG_WORDS,
  extractFormatKeyword,
  LENS_HINTS,
  SCENE_WORDS,
  SIMPLE_DATE_HINT,
  SIMPLE_VISION_HINTS,
} from './hints.ts';

/** What is empty, false or 0 is no condition. */
export const searchConditions = defineRecord({
  /** Compared with capture times as texts. */
  dateFrom: stringField(),
  dateTo: stringField(),
  camera: stringField(),
  lens: stringField(),
  format: stringField(),
  hasChild: booleanField(),
  hasPet: booleanField(),
  petType: stringField(),
  hasSceneQuery: booleanField(),
  matchedTags: listOf(stringField(), { dropsInvalid: true }),
  /** The most files to list. */
  limit: numberField({ min: 0 }),
});
export type AiSearchConditions = Infer<typeof searchConditions>;

export const asksAboutContent = ({ hasChild, hasPet, petType, hasSceneQuery }: AiSearchConditions) =>
  hasChild || hasPet || petType !== '' || hasSceneQuery;

export function hasConditions(conditions: AiSearchConditions): boolean {
  const { dateFrom, dateTo, camera, lens, format, matchedTags } = conditions;
  return (
    [dateFrom, dateTo, camera, lens, format, matchedTags.length].some(Boolean) || asksAboutContent(conditions)
  );
}

/** Null unless the question names a camera, lens or format, and nothing that needs the helper. */
export function extractSimpleMetadataConditions(
  question: string,
  readVocabulary: () => Pick<SearchVocabulary, 'cameras' | 'lenses'>,
): AiSearchConditions | null {
  if (SIMPLE_DATE_HINT.test(question) || SIMPLE_VISION_HINTS.test(question)) return null;
  const { cameras, lenses } = readVocabulary();
  const conditions = searchConditions.normalize({
    camera: findNamed(cameras, question, 2),
    lens: findNamed(lenses, question, 4),
    format: extractFormatKeyword(question),
  });
  return hasConditions(conditions) ? conditions : null;
}

const partsOf = (text: string): string[] => text.toLowerCase().match(/[a-z0-9]+/g) ?? [];
const compactOf = (text: string) => partsOf(text).join('');

/** The longest name that the question holds in any of its short forms. */
function findNamed(names: readonly string[], question: string, shortestAlias: number): string | undefined {
  const asked = compactOf(question);
  return names
    .toSorted((one, other) => compactOf(other).length - compactOf(one).length)
    .find((name) =>
      getCompactAliases(name).some((alias) => alias.length >= shortestAlias && asked.includes(alias)),
    );
}

/** The whole name, the name without its maker, and its end: "NIKON Z 8" is also "z8". */
function getCompactAliases(name: string): string[] {
  const parts = partsOf(name);
  return [parts, parts.slice(1), parts.slice(-2)].map((kept) => kept.join(''));
}

/** The helper's model invents conditions and overlooks others, so the words of the question have the last say. */
export function correctConditions(guessed: AiSearchConditions, question: string): AiSearchConditions {
  const keptWith = (hints: RegExp, condition: string) => (hints.test(question) ? condition : '');
  return {
    ...guessed,
    dateFrom: keptWith(SIMPLE_DATE_HINT, guessed.dateFrom),
    dateTo: keptWith(SIMPLE_DATE_HINT, guessed.dateTo),
    lens: keptWith(LENS_HINTS, guessed.lens),
    camera: keptWith(CAMERA_HINTS, guessed.camera),
    format: extractFormatKeyword(question) && guessed.format,
    ...correctContent(guessed, question),
  };
}

function correctContent(guessed: AiSearchConditions, question: string) {
  const hasChild = guessed.hasChild || CHILD_HINTS.test(question);
  const namedPet = CAT_WORDS.test(question) ? 'Cat' : DOG_WORDS.test(question) ? 'Dog' : '';
  const petType = namedPet || guessed.petType;
  // The analysis tells dogs and cats only. Other animals are among its scene words.
  const isOtherAnimal = !/^(dog|cat|)$/i.test(petType);
  return {
    hasChild,
    hasPet: !isOtherAnimal && (guessed.hasPet || namedPet !== ''),
    petType: isOtherAnimal ? '' : petType,
    hasSceneQuery: SCENE_WORDS.test(question) || (!hasChild && (guessed.hasSceneQuery || isOtherAnimal)),
  };
}
