import type { Command } from '../command.ts';

/**
 * The keys, controller names and knobs that two of the commands claim, as `Mod+F: search, folderPanel`. The test of each
 * screen passes it all commands of one scope and expects none.
 */
export function findKeyConflicts(commands: readonly Command<never>[]): string[] {
  return commands.flatMap((first, index) =>
    commands.slice(index + 1).flatMap((second) => {
      if (first.sharesKeysWith === second.id || second.sharesKeysWith === first.id) return [];
      const claimed = claimsOf(second);
      return claimsOf(first)
        .filter((claim) => claimed.includes(claim))
        .map((claim) => `${claim}: ${first.id}, ${second.id}`);
    }),
  );
}

function claimsOf({ keys = [], controllerName, knobTurn, knobPress }: Command<never>): string[] {
  const others = [controllerName, knobTurn && `turn ${knobTurn}`, knobPress && `press ${knobPress}`];
  return [...keys, ...others.filter((claim) => claim !== undefined)];
}
