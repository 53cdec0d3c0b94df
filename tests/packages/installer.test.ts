// What our script adds to the installer for Windows. It is compiled with what electron-builder puts around it.
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { existsSync, linkSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import { findWine, onDriveC, setUpWine } from '../../scripts/wine.ts';

const MAKENSIS = '/usr/bin/makensis';
const root = path.resolve(import.meta.dirname, '../..');
const PROGRAM = 'Kivo Mediascope.exe';

const script = `
Unicode true
Target amd64-unicode
Name Installer
OutFile installer.exe
RequestExecutionLevel user
LangString appCannotBeClosed 1033 "Close it"
!include LogicLib.nsh
!define APP_EXECUTABLE_FILENAME "${PROGRAM}"
!addincludedir ${root}/node_modules/app-builder-lib/templates/nsis/include
!include ${root}/build/installer.nsh
!include allowOnlyOneInstallerInstance.nsh
Section
  StrCpy $INSTDIR "C:\\installed"
  !insertmacro CHECK_APP_RUNNING
SectionEnd`;

it.skipIf(!findWine() || !existsSync(MAKENSIS))('an update ends no running application', async () => {
  const wine = setUpWine();
  const folder = onDriveC('installed');
  mkdirSync(folder, { recursive: true });
  onTestFinished(() => rmSync(folder, { recursive: true }));
  linkSync(wine.node, path.join(folder, PROGRAM));
  writeFileSync(path.join(folder, 'installer.nsi'), script);
  execFileSync(MAKENSIS, ['-V2', 'installer.nsi'], { cwd: folder });
  const options = { env: wine.env, stdio: 'ignore' } as const;
  const install = () => spawnSync(wine.program, ['C:\\installed\\installer.exe', '/S'], options).status;

  const application = spawn(
    wine.program,
    [`C:\\installed\\${PROGRAM}`, '-e', 'setInterval(() => {}, 1000)'],
    options,
  );
  await wait(5_000);
  expect(install()).toBe(2);
  expect(application.exitCode).toBeNull();
  application.kill('SIGKILL');
  await wait(1_000);
  expect(install()).toBe(0);
});
