import { uniq } from 'es-toolkit';
import { foldForSearch } from '../../../../common/base/foldForSearch.ts';
import type { CustomTag } from '../../../../common/library/customTags.ts';
import {
  createDefaultFilters,
  type FileListInputs,
  type FilterState,
  getFilteredFiles,
} from '../../../state/index.ts';

/** The part of the filters that is about tags. Files without tags are never looked for together with tags. */
export type TagChoice = Pick<FilterState, 'customTagIds' | 'customTagMode' | 'customTagUntagged'>;

export const NO_TAGS_CHOSEN = { customTagIds: [], customTagUntagged: false } satisfies Partial<TagChoice>;

export const countChosen = ({ customTagIds, customTagUntagged }: TagChoice) =>
  customTagIds.length + (customTagUntagged ? 1 : 0);

export const withTags = (choice: TagChoice, customTagIds: readonly string[]): TagChoice => ({
  ...choice,
  customTagIds: uniq(customTagIds),
  customTagUntagged: false,
});

export function withTagToggled(choice: TagChoice, tagId: string): TagChoice {
  const { customTagIds } = choice;
  const others = customTagIds.filter((id) => id !== tagId);
  return withTags(choice, others.length < customTagIds.length ? others : [...customTagIds, tagId]);
}

export const withUntaggedToggled = (choice: TagChoice): TagChoice => ({
  ...choice,
  customTagIds: [],
  customTagUntagged: !choice.customTagUntagged,
});

export function findTags(tags: readonly CustomTag[], search: string): readonly CustomTag[] {
  const wanted = foldForSearch(search);
  return tags.filter(({ code, description }) =>
    [code, description].some((text) => foldForSearch(text).includes(wanted)),
  );
}

const NO_FILTERS = createDefaultFilters();

/** The files of the chosen kind in the chosen folder that match the choice of tags. All other filters are left out. */
export const filesWith = (state: FileListInputs, choice: Partial<TagChoice> = {}) =>
  getFilteredFiles({ ...state, filters: { ...NO_FILTERS, ...choice } });
