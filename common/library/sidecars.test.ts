import { expect, it } from 'vitest';
import { findSidecars } from './sidecars.ts';

it.each<[what: string, files: string[], hidden: string[], showJpegs?: boolean]>([
  ['a JPEG beside its RAW still', ['/a/DSC_1.JPG', '/a/dsc_1.nef'], ['/a/DSC_1.JPG']],
  [
    'a JPEG whose name writes its accents in another way',
    ['/a/\u304c.jpg', '/a/\u304b\u3099.nef'],
    ['/a/\u304c.jpg'],
  ],
  ['none when they are wanted', ['/a/DSC_1.JPG', '/a/DSC_1.NEF'], [], true],
  ['none beside a RAW still in another folder', ['/a/DSC_1.JPG', '/A/DSC_1.NEF', '/a/b/DSC_1.NEF'], []],
  ['none beside another shot', ['/a/DSC_1.JPG', '/a/DSC_11.NEF', '/a/DSC_1_proxy.jpg'], []],
  [
    'a proxy beside its RAW clip, also when JPEGs are wanted',
    ['/a/A001.R3D', '/a/A001.mp4', '/a/A001_PROXY.MP4', '/a/A001_proxy_proxy.mp4'],
    ['/a/A001.mp4', '/a/A001_PROXY.MP4'],
    true,
  ],
  [
    'no clip beside a RAW still, no still beside a RAW clip',
    ['/a/1.nef', '/a/1.mp4', '/a/2.nev', '/a/2.jpg'],
    [],
  ],
  ['no other clip beside a RAW clip', ['/a/1.crm', '/a/1.mov'], []],
])('hides %s', (_what, files, hidden, showJpegs = false) => {
  expect([...findSidecars(files, showJpegs).keys()]).toEqual(hidden);
});
