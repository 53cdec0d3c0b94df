/**
 * The tables of all that users do with a photo, from ratings to edits and stacks, with the column that names the photo.
 * A rating or label that was taken back is stored as zero.
 */
export const MARKS = [
  ['ratings', 'filePath', 'AND rating > 0'],
  ['color_labels', 'filePath', 'AND colorId > 0'],
  ['custom_tag_assignments', 'filePath', ''],
  ['photo_review', 'filePath', ''],
  ['edit_params', 'filePath', ''],
  ['gpx_assignments', 'filePath', ''],
  ['file_time_override', 'filePath', ''],
  ['media_stack_items', 'filePath', ''],
  ['edit_variants', 'originalFilePath', ''],
] as const;

/** The marks that an edit variant can have too, under its own path. */
export const MARKS_OF_VARIANTS = MARKS.filter(([, column]) => column === 'filePath');

/** SQL for `isMarked`. The path is a parameter, or a column with the name of its table. */
export const isMarkedSql = (path: string) =>
  `(${MARKS.map(
    ([table, column, condition]) =>
      `EXISTS (SELECT 1 FROM ${table} WHERE ${table}.${column} = ${path} ${condition})`,
  ).join(' OR ')})`;

/** The same, or whether the photo has a LUT. All LUTs are in one setting, so this is for questions about many photos. */
export const isMarkedOrHasLutSql = (path: string) => `(${isMarkedSql(path)} OR ${path} IN (
  SELECT lut.key FROM settings JOIN json_each(iif(json_valid(settings.value), settings.value, '{}')) AS lut
  WHERE settings.key = 'fileLuts'))`;
