import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { syncSingleRating } from '../icloud/index.ts';
import {
  addCustomTagsToFiles,
  batchSetColorLabel,
  batchSetRating,
  clearCustomTagsFromFiles,
  getAllColorLabels,
  getAllCustomTagAssignments,
  getAllRatings,
  getCustomTagSettings,
  removeCustomTagsFromFiles,
  setCustomTagSettings,
} from '../store/index.ts';
import { findMarked } from './movedPhotos.ts';

/** Ratings, colour labels and custom tags. */
export function registerRatingIPC(): void {
  handle('getAllRatings', getAllRatings);
  handle('setRating', (sender, given, rating) => {
    const filePaths = findMarked(given);
    batchSetRating(filePaths, rating);
    for (const filePath of filePaths) syncSingleRating(filePath, rating);
    broadcastExceptSender(sender, 'onRatingUpdated', { filePaths, rating });
  });

  handle('getAllColorLabels', getAllColorLabels);
  handle('setFileColorLabels', (sender, given, colorId) => {
    const filePaths = findMarked(given);
    batchSetColorLabel(filePaths, colorId);
    broadcastExceptSender(sender, 'onColorLabelUpdated', { filePaths, colorId });
  });

  handle('customTagsGetSettings', getCustomTagSettings);
  handle('customTagsSetSettings', (sender, given) => {
    const settings = setCustomTagSettings(given);
    broadcastExceptSender(sender, 'onCustomTagSettingsUpdated', settings);
    return settings;
  });

  handle('customTagsGetAll', getAllCustomTagAssignments);
  handle('customTagsAdd', (sender, given, tagIds) => {
    const filePaths = findMarked(given);
    addCustomTagsToFiles(filePaths, tagIds);
    broadcastExceptSender(sender, 'onCustomTagsUpdated', { action: 'add', filePaths, tagIds });
  });
  handle('customTagsRemove', (sender, given, tagIds) => {
    const filePaths = findMarked(given);
    removeCustomTagsFromFiles(filePaths, tagIds);
    broadcastExceptSender(sender, 'onCustomTagsUpdated', { action: 'remove', filePaths, tagIds });
  });
  handle('customTagsClear', (sender, given) => {
    const filePaths = findMarked(given);
    clearCustomTagsFromFiles(filePaths);
    broadcastExceptSender(sender, 'onCustomTagsUpdated', { action: 'clear', filePaths, tagIds: [] });
  });
}
