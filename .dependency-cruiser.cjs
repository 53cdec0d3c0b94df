// Who may import whom. Run by `npm test`.
const { globSync, readdirSync, readFileSync } = require('node:fs');

const sourceFolders = '^(common|bridge|main|windows|phone|helpers)/';
const testSupport = '(^|/)testing/';

/** A top-level folder imports only itself and the given others. */
const importsOnly = (folder, others) => ({
  name: `${folder}-imports-only-${others.join('-and-') || 'itself'}`,
  severity: 'error',
  from: { path: `^${folder}/` },
  to: { path: sourceFolders, pathNot: `^(${[folder, ...others].join('|')})/` },
});

/** The entry files of the programs that we build. */
const entries = [
  '^main/(entry|main).ts$',
  '^bridge/preload/preload.ts$',
  '^phone/main.ts$',
  '^main/remote/listing/catalogReader.ts$',
  '^main/store/(checkpointer|inspector|folders/copyFinder|marks/marksReader).ts$',
  '^main/decoders/testing/standInProgram.ts$',
  '^main/helperBridge/testing/scriptedHelper.ts$',
  // Bundled by tests, and run in a window.
  '/testing/[^/]+[.]page[.]ts$',
  ...readdirSync('helpers').map((name) => `^helpers/${name}/${name}.ts$`),
  ...globSync('windows/*.html').map((page) => `^windows/${scriptOf(page)}$`),
];

function scriptOf(page) {
  return /src="\.\/(.+?)"/.exec(readFileSync(page, 'utf8'))?.[1];
}

module.exports = {
  forbidden: [
    importsOnly('common', []),
    importsOnly('bridge', ['common']),
    importsOnly('main', ['common', 'bridge', 'helpers']),
    importsOnly('windows', ['common', 'bridge']),
    importsOnly('phone', ['common']),
    importsOnly('helpers', ['common']),
    {
      // A helper program runs in its own process: the main process knows its messages only.
      name: 'helpers-by-message-only',
      severity: 'error',
      from: { path: '^main/', pathNot: '[.]test[.]ts$' },
      to: { path: '^helpers/', pathNot: '/messages.ts$' },
    },
    {
      // Of another capability, only what its index.ts exports, and for tests its testing/ folder.
      name: 'other-capabilities-by-index-only',
      severity: 'error',
      from: { path: '^(main|windows)/([^/]+)', pathNot: '^main/(entry|main).ts$' },
      to: { path: '^$1/[^/]+/.+', pathNot: ['^$1/$2/', '^$1/[^/]+/index.ts$', '[.]css$', testSupport] },
    },
    {
      name: 'test-support-for-tests-only',
      severity: 'error',
      from: { path: [sourceFolders, '^local-shell/'], pathNot: ['[.]test[.]tsx?$', testSupport] },
      to: { path: testSupport, pathNot: '^node_modules/' },
    },
    {
      name: 'electron-only-at-the-shell',
      severity: 'error',
      from: {
        pathNot:
          '^(main/main.ts$|main/shell/|helpers/videoPlayer/videoPlayer.ts$|bridge/preload/|local-shell/|tests/|bench/)',
      },
      to: { path: '^(node_modules/)?electron(/|$)' },
    },
    {
      name: 'no-cycles',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } },
    },
    {
      name: 'no-unused-files',
      severity: 'error',
      from: { path: [...entries, '[.]test[.]tsx?$', '^(tests|bench|local-shell)/'] },
      to: {
        path: `${sourceFolders}.*[.]tsx?$`,
        pathNot: [...entries, '[.](test|d)[.]tsx?$'],
        reachable: false,
      },
    },
  ],
  options: {
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: { extensions: ['.ts', '.tsx', '.js', '.mjs', '.cjs', '.json'] },
  },
};
