/** By purpose: photo libraries, catalogs and their previews, film projects, documents with pictures, and the rest. */
const EXTENSIONS = [
  ...['photoslibrary', 'photolibrary', 'migratedphotolibrary', 'aplibrary', 'migratedaplibrary'],
  ...['cocatalog', 'lrlibrary', 'lrdata'],
  ...['fcpbundle', 'imovielibrary', 'theater', 'tvlibrary'],
  ...['key', 'pages', 'numbers', 'rtfd'],
  ...['app', 'sparsebundle', 'backupbundle'],
];
/** How the folders begin in which exports lie for the Photos app, which may go on using the files there. */
export const PHOTOS_EXPORT_PREFIX = 'kivoma-photos-';
const PACKAGE = new RegExp(
  `^${PHOTOS_EXPORT_PREFIX}\\d+-|^Photo Booth Library$|\\.(${EXTENSIONS.join('|')})$`,
  'i',
);

/**
 * Whether a folder belongs to another program as a whole. The Finder shows such a package as one file; some can't be listed,
 * and all are damaged by whoever moves, deletes or adds files inside.
 */
export const isPackage = (folderName: string) => PACKAGE.test(folderName);
