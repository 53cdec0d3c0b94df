import { Segments } from '../../../ui/index.ts';
import type { TagChoice } from './tagChoice.ts';

interface ModeSwitchProps {
  choice: TagChoice;
  onChoose: (choice: TagChoice) => void;
}

/** Whether files need one of the chosen tags or all. */
export function ModeSwitch({ choice, onChoose }: ModeSwitchProps) {
  return (
    <Segments>
      {(['or', 'and'] as const).map((mode) => (
        <button
          key={mode}
          type="button"
          aria-pressed={choice.customTagMode === mode}
          onClick={() => onChoose({ ...choice, customTagMode: mode })}
        >
          {mode.toUpperCase()}
        </button>
      ))}
    </Segments>
  );
}
