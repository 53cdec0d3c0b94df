/**
 * The trash as the user sees it: what goes there, what is in it, and what comes back. The main process moves the files.
 * Every change goes through `changeTrash`, which shows its progress and then reloads the trash.
 */

export { deletePermanently } from './deletePermanently.ts';
export { Trash } from './Trash.tsx';
export { TrashActionBar } from './TrashActionBar.tsx';
export { trashCommands } from './trashCommands.ts';
