/*
 * Holds the data behind the acknowledgements dialog: the sections, the software in each and the
 * license texts that belong to it. Nothing is computed here; the modal goes through SECTIONS in
 * the order written. Section titles are translation keys, while the names, labels and notes are
 * plain text. License records that several entries need are shared constants, so a renamed notice
 * file is changed in one place.
 */
import type { LabelKey } from '../../i18n/index.ts';

/**
 * One button of an entry: `label` is its caption and the end of the dialog's title, and `fileId`
 * tells which text to read.
 */
export interface License {
  label: string;
  /** The name of its text in bin/notices. */
  fileId: string;
}

/** In English, whatever the language. */
export interface AcknowledgementEntry {
  /**
   * Serves as the React key, so it must be unique within its section. It also opens the title of
   * the license dialog, as in "libjxl — Package notices".
   */
  name: string;
  /**
   * Only displayed, and not derived from `licenses`, so the two are kept in step by hand. They
   * needn't match one to one: LibRaw is labelled with two licenses but offers the text of the one
   * that its note names.
   */
  licenseLabel: string;
  /**
   * Both the target of the link and its visible text.
   */
  url: string;
  /**
   * The buttons appear in this order, so libjxl shows its own license before the package notices.
   */
  licenses: readonly License[];
  /**
   * Shown twice: below the entry in the list, and above the text in the license dialog.
   */
  note: string;
}

/**
 * One file for many packages, which is why entries as different as React, SQLite and Hono point to
 * it.
 */
const PACKAGES = { label: 'Package notices', fileId: 'COPYING.Dependencies' };
const APACHE = { label: 'Apache-2.0', fileId: 'COPYING.Apache-2.0' };
const LGPL_2 = { label: 'LGPL v2.1', fileId: 'COPYING.LGPLv2.1' };
/**
 * A list, because LGPL v3 builds on the terms of GPL v3 and both texts are offered together.
 * libheif takes it as it is; libvips spreads it and adds Apache-2.0, which makes three buttons.
 */
const LGPL_3 = [
  { label: 'LGPL v3', fileId: 'COPYING.LGPLv3' },
  { label: 'GPL v3 (referenced)', fileId: 'COPYING.GPLv3' },
];

/** What the application contains, on every platform. bin/notices/NOTICE tells the same at length. */
export const SECTIONS: readonly { titleKey: LabelKey; entries: readonly AcknowledgementEntry[] }[] = [
  {
    titleKey: 'ack.section.foundation',
    entries: [
      {
        name: 'Electron / Chromium / Node.js',
        licenseLabel: 'MIT',
        url: 'https://www.electronjs.org',
        licenses: [PACKAGES],
        note: "Chromium's own notices are in LICENSES.chromium.html, beside the program on Windows and Linux and among the application's resources on macOS.",
      },
      {
        name: 'React',
        licenseLabel: 'MIT',
        url: 'https://react.dev',
        licenses: [PACKAGES],
        note: 'The windows are made with React, Base UI, Floating UI, Zustand and the Lucide icons (ISC).',
      },
      {
        name: 'Runtime packages',
        licenseLabel: 'MIT / ISC / Apache-2.0',
        url: 'https://www.npmjs.com',
        licenses: [PACKAGES, APACHE],
        note: 'es-toolkit, parse-xml, semver, detect-libc and every other package in the application.',
      },
    ],
  },
  {
    titleKey: 'ack.section.video',
    entries: [
      {
        name: 'FFmpeg',
        licenseLabel: 'LGPL v2.1+',
        url: 'https://ffmpeg.org',
        licenses: [LGPL_2],
        note: 'A dynamic library that comes with Electron. The ffmpeg and ffprobe programs are not bundled; they are run where they are installed.',
      },
    ],
  },
  {
    titleKey: 'ack.section.raw',
    entries: [
      {
        name: 'LibRaw',
        licenseLabel: 'LGPL v2.1 / CDDL v1.0',
        url: 'https://www.libraw.org',
        licenses: [LGPL_2],
        note: 'Develops RAW files, as built for WebAssembly by libraw-wasm (ISC). Kivo uses LibRaw under LGPL v2.1 terms.',
      },
      {
        name: 'Lensfun database',
        licenseLabel: 'CC BY-SA 3.0',
        url: 'https://lensfun.github.io',
        licenses: [{ label: 'CC BY-SA 3.0 DB', fileId: 'COPYING.CC_BY-SA_3.0' }],
        note: 'The lens measurements of the Lensfun project and its contributors, unchanged. The Lensfun library itself is not bundled.',
      },
      {
        name: 'libvips / sharp',
        licenseLabel: 'LGPL v3 / Apache-2.0',
        url: 'https://www.libvips.org',
        licenses: [...LGPL_3, APACHE],
        note: 'Reads, scales and writes pictures. libvips and the libraries that it is built with are dynamic libraries; the package notices list them.',
      },
      {
        name: 'libheif / libde265',
        licenseLabel: 'LGPL v3',
        url: 'https://github.com/strukturag/libheif',
        licenses: LGPL_3,
        note: 'Decodes HEIF pictures, as built for WebAssembly by libheif-js.',
      },
      {
        name: 'libjxl',
        licenseLabel: 'BSD 3-Clause',
        url: 'https://github.com/libjxl/libjxl',
        licenses: [{ label: 'libjxl', fileId: 'COPYING.libjxl' }, PACKAGES],
        note: 'Decodes the JPEG XL pictures of DNG files, as built for WebAssembly by icodec (MIT).',
      },
      {
        name: 'OpenCV',
        licenseLabel: 'Apache-2.0',
        url: 'https://opencv.org',
        licenses: [APACHE],
        note: 'Analyses and repairs pictures, as built for JavaScript by opencv-js.',
      },
      {
        name: 'JPEG and color libraries',
        licenseLabel: 'IJG / BSD / MIT',
        url: 'https://www.littlecms.com',
        licenses: [
          { label: 'libjpeg-turbo', fileId: 'COPYING.libjpeg-turbo' },
          { label: 'Little CMS', fileId: 'COPYING.Little-CMS' },
        ],
        note: 'Parts of LibRaw and libvips. This software is based in part on the work of the Independent JPEG Group.',
      },
    ],
  },
  {
    titleKey: 'ack.section.runtime',
    entries: [
      {
        name: 'SQLite / better-sqlite3',
        licenseLabel: 'Public domain / MIT',
        url: 'https://github.com/WiseLibs/better-sqlite3',
        licenses: [PACKAGES],
        note: 'Holds the library.',
      },
      {
        name: 'Hono / ws',
        licenseLabel: 'MIT',
        url: 'https://hono.dev',
        licenses: [PACKAGES],
        note: 'The web server and the sockets for phones and controllers.',
      },
    ],
  },
];
