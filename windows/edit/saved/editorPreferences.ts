/** What the editor remembers of its interface from one opening to the next. */
import { mapValues } from 'es-toolkit';
import { parseRecordJson } from '../../../common/base/json.ts';
import { booleanField, defineRecord } from '../../../common/base/record.ts';
import { clampBrushRadiusPx, DEFAULT_BRUSH_RADIUS_PX } from '../../../common/edit/brushRepairState.ts';
import { GRID_MODES } from '../../../common/edit/crop.ts';
import { SLIDER_DEF_MAP } from '../../../common/edit/editParams.ts';

export interface StoredPreference<Value> {
  readonly read: () => Value;
  readonly write: (value: Value) => void;
}

/** A value in the window's own storage. `parse` gets null when nothing is stored, or the storage can't be read. */
export function storedPreference<Value>(
  key: string,
  parse: (text: string | null) => Value,
  format: (value: Value) => string = String,
): StoredPreference<Value> {
  return {
    read() {
      try {
        return parse(localStorage.getItem(key));
      } catch (error) {
        console.warn(`[EditMode] Could not read ${key}:`, error);
        return parse(null);
      }
    },
    write(value) {
      try {
        localStorage.setItem(key, format(value));
      } catch (error) {
        console.warn(`[EditMode] Could not store ${key}:`, error);
      }
    },
  };
}

export const storedSwitch = (key: string, isOnAtFirst = false) =>
  storedPreference(key, (text) => (text === null ? isOnAtFirst : text === 'true'));

const navigationRecord = defineRecord(mapValues(SLIDER_DEF_MAP, () => booleanField(true)));

export const createDefaultAzNavigationMap = () => navigationRecord.normalize(null);

export const editorPreferences = {
  toneCurveOpen: storedSwitch('kivoma-editmode-tone-curve-open'),
  brushRepairOpen: storedSwitch('kivoma-editmode-brush-repair-open'),
  lensProfileOpen: storedSwitch('kivoma-editmode-lens-profile-open', true),
  /** Whether auto tone also levels the horizon. */
  autoIncludeLevel: storedSwitch('kivoma-editmode-auto-include-level'),
  brushRadius: storedPreference('kivoma-editmode-brush-radius-px', (text) =>
    text ? clampBrushRadiusPx(text) : DEFAULT_BRUSH_RADIUS_PX,
  ),
  /** Which sliders the up and down keys visit. */
  azNavigation: storedPreference(
    'kivoma-editmode-az-navigation',
    (text) => navigationRecord.normalize(parseRecordJson(text)),
    JSON.stringify,
  ),
  grid: storedPreference(
    'kivoma-editmode-grid',
    (text) => GRID_MODES.find(({ key }) => key === text)?.key ?? 'none',
  ),
};
