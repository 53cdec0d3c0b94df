import type { Secret } from '../secret.ts';

export function secretInMemory(initial = ''): Secret {
  let kept = initial;
  return {
    read: async () => kept || null,
    async write(secret) {
      kept = secret;
    },
  };
}
