/** The trash as the user sees it: what goes there, what is in it, and what comes back. */

export { deletePermanently } from './deletePermanently.ts';
export { Trash } from './Trash.tsx';
export { TrashActionBar } from './TrashActionBar.tsx';
export { trashCommands } from './trashCommands.ts';
