/*
 * Keeps further edits of an original file as variants. A variant's own row has its label, engine,
 * colour and place, while its edit and marks lie in other tables under a display path made from
 * its id, as if it were a file. Creation and deletion therefore touch several tables, each within
 * one storeWork call. Rows are normalized whenever they are handed out.
 */
import { randomInt } from 'node:crypto';
import { parseRecordJson } from '../../../common/base/json.ts';
import {
  EDIT_VARIANT_COLORS,
  type EditVariant,
  type EditVariantEngine,
  type EditVariantPatch,
  editVariantDisplayPath,
  type NewEditVariant,
  normalizeEditVariantColor,
  normalizeEditVariantEngine,
} from '../../../common/edit/editVariant.ts';
import { statement } from '../connection.ts';
import { MARKS_OF_VARIANTS } from '../files/marks.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { getEditParams, setEditParams } from './editParams.ts';

/**
 * A row as SQLite gives it: engine and color are plain text until rowToEditVariant has normalized
 * them.
 */
type VariantRow = Omit<EditVariant, 'engine' | 'color'> & { engine: string | null; color: string };

const allVariants = statement<[], VariantRow>(
  'SELECT * FROM edit_variants ORDER BY originalFilePath, sortOrder, createdAt',
);
const variantsOfFile = statement<[originalFilePath: string], VariantRow>(
  'SELECT * FROM edit_variants WHERE originalFilePath = ? ORDER BY sortOrder',
);
const oneVariant = statement<[variantId: string], VariantRow>(
  'SELECT * FROM edit_variants WHERE variantId = ?',
);
const knownFile = statement<[filePath: string]>('SELECT 1 FROM cache WHERE filePath = ?');

const store = statement<[EditVariant]>(
  upsertSql(
    'edit_variants',
    ['variantId'],
    ['originalFilePath', 'label', 'engine', 'color', 'sortOrder', 'createdAt', 'updatedAt'],
  ),
);
const remove = statement<[variantId: string]>('DELETE FROM edit_variants WHERE variantId = ?');

/** All that is kept under a variant's display path. */
const removeBelongings = MARKS_OF_VARIANTS.map(([table]) =>
  statement<[displayPath: string]>(`DELETE FROM ${table} WHERE filePath = ?`),
);

export function getAllEditVariants(): EditVariant[] {
  return allVariants.all().map(rowToEditVariant);
}

export function getEditVariant(variantId: string): EditVariant | null {
  const row = oneVariant.get(variantId);
  return row ? rowToEditVariant(row) : null;
}

function rowToEditVariant(row: VariantRow): EditVariant {
  return {
    ...row,
    engine: normalizeEditVariantEngine(row.engine),
    color: normalizeEditVariantColor(row.color),
  };
}

/** The new variant starts with a copy of the file's edit, or of the one that the options name. */
export function createEditVariant(originalFilePath: string, options: NewEditVariant = {}): EditVariant {
  return storeWork(() => {
    // This comes before the first write, so a refused file leaves neither a variant nor an edit
    // behind.
    if (!knownFile.get(originalFilePath)) throw new Error('Original file is not registered in Kivo');
    const siblings = variantsOfFile.all(originalFilePath);
    // An empty copyFromFilePath falls back to the original too. Without a stored edit, the variant
    // gets none.
    const edit = getEditParams(options.copyFromFilePath || originalFilePath);
    // The siblings are sorted by place, so the last one has the highest. Gaps stay open: with
    // places 1, 3 and 7 taken, the next is 8.
    const sortOrder = (siblings.at(-1)?.sortOrder ?? 0) + 1;
    const now = Date.now();

    // The engine named in the options goes first, then the one found in the copied edit; otherwise
    // it is null. A label of blanks counts as none.
    const variant: EditVariant = {
      variantId: makeEditVariantId(now),
      originalFilePath,
      label: options.label?.trim() || unusedLabel(siblings),
      engine: normalizeEditVariantEngine(options.engine) ?? engineOf(edit?.cropJson ?? null),
      color: normalizeEditVariantColor(options.color ?? colorAt(sortOrder)),
      sortOrder,
      createdAt: now,
      updatedAt: now,
    };
    store.run(variant);
    if (edit) setEditParams(editVariantDisplayPath(variant.variantId), edit.paramsJson, edit.cropJson);
    return variant;
  });
}

/**
 * The time in base 36 is followed by eight random characters from 0 to z, which tell apart
 * variants made in the same millisecond.
 */
export function makeEditVariantId(now: number): string {
  const random = Array.from({ length: 8 }, () => randomInt(36).toString(36));
  return `ev_${now.toString(36)}_${random.join('')}`;
}

/**
 * Takes the lowest free number, unlike the place: beside Edit 1 and Edit 3, the new one becomes
 * Edit 2.
 */
function unusedLabel(siblings: VariantRow[]): string {
  const used = new Set(siblings.map(({ label }) => label));
  let number = 1;
  while (used.has(`Edit ${number}`)) number++;
  return `Edit ${number}`;
}

/**
 * Places start at 1 and the list at 0. After the last colour the first comes again, so with six
 * colours, place 7 gets the colour of place 1.
 */
const colorAt = (sortOrder: number) => EDIT_VARIANT_COLORS[(sortOrder - 1) % EDIT_VARIANT_COLORS.length];

/** The engine that an edit was made with. */
function engineOf(cropJson: string | null): EditVariantEngine | null {
  // The engine is noted inside the crop's JSON. Text that is cut short, or has no engine, gives
  // null.
  const crop = parseRecordJson(cropJson);
  return crop && 'engine' in crop ? normalizeEditVariantEngine(crop.engine) : null;
}

/** Null when there is no such variant. */
export function updateEditVariant(variantId: string, patch: EditVariantPatch): EditVariant | null {
  const variant = getEditVariant(variantId);
  if (!variant) return null;
  const { sortOrder = variant.sortOrder } = patch;
  // For engine and color, the presence of the key decides, so that an engine of null clears the
  // old one. A blank label or a place that isn't finite keeps what was there, and fractions are
  // cut off: -1.5 becomes -1.
  const changed = {
    ...variant,
    label: patch.label?.trim() || variant.label,
    engine: 'engine' in patch ? normalizeEditVariantEngine(patch.engine) : variant.engine,
    color: 'color' in patch ? normalizeEditVariantColor(patch.color) : variant.color,
    sortOrder: Number.isFinite(sortOrder) ? Math.trunc(sortOrder) : variant.sortOrder,
    updatedAt: Date.now(),
  };
  storeWork(() => store.run(changed));
  return getEditVariant(variantId);
}

/** Deletes the variant with its edit, its marks and its critiques. */
export function deleteEditVariant(variantId: string): void {
  storeWork(() => {
    // MARKS_OF_VARIANTS decides what is cleared here, so a table that is to lose its rows with the
    // variant has to be listed there.
    for (const belongings of removeBelongings) belongings.run(editVariantDisplayPath(variantId));
    remove.run(variantId);
  });
}

/** The file behind a display path: that of an edit variant, or else the path itself. */
export function resolveVariantSourcePath(displayPath: string): string {
  // An empty id yields the beginning that all display paths share, so paths of ordinary files
  // return without a query.
  if (!displayPath.startsWith(editVariantDisplayPath(''))) return displayPath;
  const variant = getAllEditVariants().find(
    ({ variantId }) => editVariantDisplayPath(variantId) === displayPath,
  );
  // A display path whose variant is gone comes back unchanged, so the answer isn't sure to be a
  // file's path.
  return variant?.originalFilePath ?? displayPath;
}
