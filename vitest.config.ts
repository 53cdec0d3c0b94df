import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // V8 optimises the calls from WebAssembly after so many, and can then end the process: fetch is such a caller.
    execArgv: ['--wasm-wrapper-tiering-budget=1000000000'],
    projects: [
      {
        test: {
          name: 'unit',
          // Machines that build are busy.
          testTimeout: 30_000,
          hookTimeout: 30_000,
          expect: { poll: { timeout: 10_000 } },
          include: ['{common,bridge,main,windows,phone,helpers,scripts,bench}/**/*.test.{ts,tsx}'],
        },
      },
      {
        test: {
          name: 'driven',
          include: ['tests/*.test.ts', 'local-shell/**/*.test.ts'],
          globalSetup: 'scripts/drivenTests.ts',
          // The application keeps several cores busy. In a real Electron, windows take the keys from each other.
          maxWorkers: process.env.KIVOMA_ELECTRON ? 1 : '33%',
          // Vitest runs projects that differ in this one after another, and wants to know the order.
          sequence: { groupOrder: 1 },
          // The longest test takes ten to twenty seconds on a quiet machine, and many times that on a slow or busy one.
          testTimeout: 180_000,
          hookTimeout: 180_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
      {
        test: {
          name: 'packages',
          include: ['tests/packages/*.test.ts'],
          globalSetup: 'scripts/drivenTests.ts',
          testTimeout: 600_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
});
