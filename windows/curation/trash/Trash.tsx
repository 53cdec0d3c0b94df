import { useStore } from 'zustand';
import { works } from './changeTrash.ts';
import { messages } from './messages.ts';
import { TrashMessage } from './TrashMessage.tsx';
import { TrashProgress } from './TrashProgress.tsx';

/** Stands once in the main window: what the trash asks and tells, and what it is busy with. */
export function Trash() {
  const [message] = useStore(messages);
  const [work] = useStore(works);
  return (
    <>
      {message && <TrashMessage key={message.id} message={message} />}
      {work && <TrashProgress work={work} />}
    </>
  );
}
