import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import type { CustomTagSettings } from '../../common/library/customTags.ts';
import type { RemoteFileItem } from '../../common/remote/library.ts';
import { paintAsTag } from '../marks/tagLook.ts';
import { button, type Child, fill, span, swatch } from '../page/elements.ts';
import { screen } from '../page/screen.ts';
import { library } from './libraryState.ts';
import { createThumbnail } from './thumbnail.ts';

const TAGS_ON_CARD = 3;

export type Card = ReturnType<typeof createCard>;

export function createCard(first: RemoteFileItem) {
  const thumbnail = createThumbnail(first);
  const badges = span('card-badges');
  const root = button({ className: 'card' }, thumbnail.image, span('card-name ellipsis', first.name), badges);
  root.dataset.fileId = first.id;
  let drawn: { file: RemoteFileItem; tags: CustomTagSettings } | undefined;

  function draw(file: RemoteFileItem): void {
    const tags = library.customTagSettings;
    root.ariaCurrent = String(file.id === screen.file?.id);
    root.classList.toggle('is-selected', library.selectedIds.has(file.id));
    if (drawn?.file === file && drawn.tags === tags) return;
    drawn = { file, tags };
    thumbnail.follow(file);
    fill(badges, ...badgesOf(file, tags));
  }

  return { root, thumbnail, draw };
}

export const fileIdOfCard = (inside: EventTarget | null) =>
  inside instanceof Element ? inside.closest<HTMLElement>('.card')?.dataset.fileId : undefined;

function badgesOf(file: RemoteFileItem, { enabled, tags }: CustomTagSettings): Child[] {
  const { rating = 0, colorLabel, customTagIds = [] } = file;
  const label = COLOR_LABELS.find(({ id }) => id === colorLabel);
  const chips = customTagIds
    .slice(0, enabled ? TAGS_ON_CARD : 0)
    .flatMap((tagId) => tags.filter(({ id }) => id === tagId))
    .map(({ code, color }) => paintAsTag(span('', code), color));
  return [
    label && swatch(label.color),
    rating > 0 && span('card-rating', '★'.repeat(rating)),
    chips.length > 0 && span('card-tags', ...chips),
  ];
}
