import { resumeUploads } from '../lightroom/index.ts';
import { useFileStore } from '../state/index.ts';

/** Loads the state of the optional services. One that doesn't answer stays off. */
export function loadServices(): void {
  const { vexaAPI } = window;
  const { setLutFolders, setTrashEnabled, loadTrashData } = useFileStore.getState();
  const ask = (work: Promise<void>) => void work.catch((error) => console.warn('[services]', error));

  ask(
    Promise.all([vexaAPI.getLutFolders(), vexaAPI.getDavinciLutPaths()]).then((folders) =>
      setLutFolders(...folders),
    ),
  );
  ask(
    vexaAPI.trashGetEnabled().then((isEnabled) => {
      setTrashEnabled(isEnabled);
      return isEnabled ? loadTrashData() : undefined;
    }),
  );
  ask(resumeUploads());
}
