import './markingPanel.css';
import { range } from 'es-toolkit';
import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import type { CustomTag } from '../../common/library/customTags.ts';
import { library } from '../library/libraryState.ts';
import { box, button, fill, named, span, swatch, toggle } from '../page/elements.ts';
import { watch } from '../page/state.ts';
import {
  shownMarks,
  toggleSelectedColorLabel,
  toggleSelectedCustomTag,
  toggleSelectedRating,
} from './marks.ts';
import { paintAsTag } from './tagLook.ts';

export function createMarkingPanel(): HTMLElement {
  const stars = range(1, 6).map((rating) =>
    toggle(
      () => rating <= shownMarks().rating,
      { ...named(`Rating ${rating}`), onclick: () => toggleSelectedRating(rating) },
      '★',
    ),
  );
  const labels = COLOR_LABELS.map(({ id, color }) => {
    const properties = { ...named(`Color label ${id}`), onclick: () => toggleSelectedColorLabel(id) };
    const label = toggle(() => id === shownMarks().colorLabel, properties, swatch(color));
    label.style.color = color;
    return label;
  });
  return box('marking', box('marking-row', box('stars', ...stars), box('labels', ...labels)), createTagRow());
}

function createTagRow(): HTMLElement {
  const row = box('tag-row');
  watch(
    () => [library.customTagSettings, shownMarks().customTagIds.join()],
    () => {
      const { enabled, tags } = library.customTagSettings;
      row.hidden = !enabled || tags.length === 0;
      fill(row, span('muted', 'C.TAG'), ...tags.map(tagButton));
    },
  );
  return row;
}

function tagButton({ id, code, description, color }: CustomTag): HTMLElement {
  const isCarried = shownMarks().customTagIds.includes(id);
  const onclick = () => toggleSelectedCustomTag(id);
  const made = button({ title: description || code, ariaPressed: String(isCarried), onclick }, code);
  return isCarried ? paintAsTag(made, color) : made;
}
