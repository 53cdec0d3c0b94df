/*
 * Builds the commands that rate, label and tag files, as plain data for whoever dispatches keys
 * and controller input. Nothing here touches state directly: each `run` hands the targets of the
 * context it is given to an action of the store, and each `applies` demands at least one target,
 * for tags also that tags are switched on. `ratingToggles` is derived from `ratingCommands` and
 * uses the same digits, so it is left out of `markingCommands`; both in one scope would compete
 * for the same keys.
 */
import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import type { Command } from './command.ts';
import type { CommandContext } from './commandContext.ts';

const hasTargets = ({ targets }: CommandContext) => targets.length > 0;

const hasTagTargets = (context: CommandContext) =>
  context.store.customTagSettings.enabled && hasTargets(context);

/**
 * A file without an entry counts as having 0 stars. With several targets the first one decides for
 * all: if it has 2 stars and another has 5, `rateHigher` sets both to 3.
 */
const ratingOfFirst = ({ store, targets: [first] }: CommandContext) =>
  store.fileRatings.get(first ?? '') ?? 0;

/** Indexed by the number of stars. */
export const ratingCommands = [0, 1, 2, 3, 4, 5].map(
  (stars): Command => ({
    id: `rate${stars}`,
    keys: [String(stars)],
    controllerName: `rate-${stars}`,
    applies: hasTargets,
    run: ({ store, targets }) => store.setFileRating(targets, stars),
  }),
);

/** For a screen that shows one still, indexed by the number of stars. The same number once more takes them away. */
export const ratingToggles = ratingCommands.map(
  ({ id, keys }, stars): Command => ({
    id: `${id}Toggle`,
    keys,
    applies: hasTargets,
    run: (context) =>
      context.store.setFileRating(context.targets, ratingOfFirst(context) === stars ? 0 : stars),
  }),
);

const ratingSteps: readonly Command[] = [
  {
    id: 'rateHigher',
    controllerName: 'rating-increase',
    applies: hasTargets,
    run: (context) => context.store.setFileRating(context.targets, Math.min(5, ratingOfFirst(context) + 1)),
  },
  {
    id: 'rateLower',
    controllerName: 'rating-decrease',
    applies: hasTargets,
    run: (context) => context.store.setFileRating(context.targets, Math.max(0, ratingOfFirst(context) - 1)),
  },
  {
    id: 'removeRating',
    controllerName: 'rating-reset',
    applies: hasTargets,
    run: ({ store, targets }) => store.setFileRating(targets, 0),
  },
];

const labels = COLOR_LABELS.map(
  ({ id, name, key, messageKey }): Command => ({
    id: `label${name}`,
    label: messageKey,
    keys: [key],
    controllerName: `label-${name.toLowerCase()}`,
    applies: hasTargets,
    run({ store, targets }) {
      const [only, ...others] = targets;
      // Giving a single file the label that it has takes the label away.
      const hasIt = others.length === 0 && store.fileColorLabels.get(only ?? '') === id;
      store.setFileColorLabel(targets, hasIt ? 0 : id);
    },
  }),
);

const removeLabel: Command = {
  id: 'removeLabel',
  label: 'file.none',
  keys: ['Y'],
  controllerName: 'label-clear',
  applies: hasTargets,
  run: ({ store, targets }) => store.setFileColorLabel(targets, 0),
};

/**
 * Where the user has swapped the digits, `keysOf` turns this key into a bare `0`, and `rate0` gets
 * `Mod+0`.
 */
const removeTags: Command = {
  id: 'removeTags',
  keys: ['Mod+0'],
  applies: hasTagTargets,
  run: ({ store, targets }) => store.clearCustomTags(targets),
};

const tags = [1, 2, 3, 4, 5, 6, 7, 8, 9].map(
  (number): Command => ({
    id: `tag${number}`,
    keys: [`Mod+${number}`],
    applies: hasTagTargets,
    run({ store, targets }) {
      // Tags are numbered from 1 and the list from 0, so `Mod+1` adds `tags[0]`. `applies` doesn't
      // look at the list, hence the check for a number that has no tag.
      const tag = store.customTagSettings.tags[number - 1];
      if (tag) store.addCustomTags(targets, [tag.id]);
    },
  }),
);

export const markingCommands = [
  ...ratingCommands,
  ...ratingSteps,
  ...labels,
  removeLabel,
  removeTags,
  ...tags,
];
