/*
 * Joins the method families into one flat object, then reads the types for both ends back out of
 * it. Names are sorted by the `kind` of their entry, and an entry's type yields what the main
 * process receives, answers or pushes, and the function that a page calls. In the spread a later
 * family silently replaces an equal name of an earlier one, so names must be unique across all
 * families.
 */
import { aiHelper } from './aiHelper.ts';
import { autoCorrections } from './autoCorrections.ts';
import { cardImport } from './cardImport.ts';
import { controller } from './controller.ts';
import { displays } from './displays.ts';
import { dragAndClipboard } from './dragAndClipboard.ts';
import { editedPictures } from './editedPictures.ts';
import { editParameters } from './editParameters.ts';
import { editVariants } from './editVariants.ts';
import { exiftoolExtension } from './exiftoolExtension.ts';
import { filesAndApplications } from './filesAndApplications.ts';
import { frameExtraction } from './frameExtraction.ts';
import { gpxPositions } from './gpxPositions.ts';
import { icloud } from './icloud.ts';
import { interfaceState } from './interfaceState.ts';
import type { Event, Notice, PackedRequest, Request } from './kinds.ts';
import { library } from './library.ts';
import { lightroom } from './lightroom.ts';
import { lutAssignments } from './lutAssignments.ts';
import { luts } from './luts.ts';
import { marks } from './marks.ts';
import { applicationMenu, menuCommands } from './menu.ts';
import { metadata } from './metadata.ts';
import { openSourceNotices } from './openSourceNotices.ts';
import { organize } from './organize.ts';
import { photoCritique } from './photoCritique.ts';
import { pixelTransfer } from './pixelTransfer.ts';
import { previewWindow } from './previewWindow.ts';
import { rawDecoding } from './rawDecoding.ts';
import { remoteWeb } from './remoteWeb.ts';
import { scanning } from './scanning.ts';
import { stacks } from './stacks.ts';
import { stillExport } from './stillExport.ts';
import { thumbnails } from './thumbnails.ts';
import { trash } from './trash.ts';
import { updateCheck } from './updateCheck.ts';
import { videoPlayer } from './videoPlayer.ts';
import { workspaces } from './workspaces.ts';

/**
 * Every operation and event of the application, by the name that it has on `vexaAPI`. The preload script, the main
 * process's end and all types are derived from it, so a new method is declared in its family's file and nowhere else.
 */
export const contract = {
  ...gpxPositions,
  ...exiftoolExtension,
  ...metadata,
  ...scanning,
  ...thumbnails,
  ...dragAndClipboard,
  ...updateCheck,
  ...openSourceNotices,
  ...interfaceState,
  ...library,
  ...lutAssignments,
  ...luts,
  ...videoPlayer,
  ...marks,
  ...stacks,
  ...editVariants,
  ...editParameters,
  ...editedPictures,
  ...applicationMenu,
  ...menuCommands,
  ...filesAndApplications,
  ...workspaces,
  ...previewWindow,
  ...remoteWeb,
  ...trash,
  ...stillExport,
  ...frameExtraction,
  ...cardImport,
  ...organize,
  ...autoCorrections,
  ...pixelTransfer,
  ...rawDecoding,
  ...displays,
  ...lightroom,
  ...controller,
  ...photoCritique,
  ...icloud,
  ...aiHelper,
};

/**
 * The constant has no type annotation on purpose of inference: with a general record type, the
 * single names and their argument lists would be lost to everything below.
 */
type Contract = typeof contract;
export type MethodName = keyof Contract;

/**
 * Maps each name to itself or to `never`, then looks up all names at once; `never` vanishes from
 * the resulting union. For 'notice', `startDrag` stays and `getMetadata` drops out.
 */
type NamesOfKind<Kind extends string> = {
  [Name in MethodName]: Contract[Name] extends { readonly kind: Kind } ? Name : never;
}[MethodName];
/**
 * Includes packed requests such as `loadPersistedManifest`, whose kind is 'request' as well.
 */
export type RequestName = NamesOfKind<'request'>;
export type NoticeName = NamesOfKind<'notice'>;
/**
 * Includes signals, which are events whose callbacks get no value.
 */
export type EventName = NamesOfKind<'event'>;

/** What the main process receives for an operation. */
export type SentBy<Name extends RequestName | NoticeName> = ReturnType<Contract[Name]['shape']>;
/** What the main process answers to a request. */
export type AnswerOf<Name extends RequestName> =
  Contract[Name] extends Request<infer _Given, infer _Sent, infer Answer> ? Answer : never;
/** What the main process pushes with an event. */
export type PushedWith<Name extends EventName> = Parameters<Contract[Name]['shape']>;

/**
 * The packed case must come first. A `PackedRequest` is also a `Request`, but one with the types
 * that travel, so the second case would promise the page the packed answer instead of the unpacked
 * one. Plain requests lack `receive` and fall through to it: `getMetadata` becomes a function from
 * a path to a promise of `FileMetadata | null`.
 */
type Method<Entry> =
  Entry extends PackedRequest<infer Given, infer _Sent, infer _Packed, infer Answer>
    ? (...given: Given) => Promise<Answer>
    : Entry extends Request<infer Given, infer _Sent, infer Answer>
      ? (...given: Given) => Promise<Answer>
      : Entry extends Notice<infer Given, infer _Sent>
        ? (...given: Given) => void
        : Entry extends Event<infer _Pushed, infer Received>
          ? (callback: (...received: Received) => void) => () => void
          : never;

/** The object that every page finds as `vexaAPI`. */
export type VexaApi = { readonly [Name in MethodName]: Method<Contract[Name]> };
