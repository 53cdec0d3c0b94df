import type { Event, Notice, Request } from './kinds.ts';
import { applicationMenu } from './menu.ts';

/** Every operation and event of the application, by the name that it has on `vexaAPI`. */
export const contract = {
  ...applicationMenu,
};

/** Families whose capability is still to come; their operations answer that they are not available. */
const toCome = {};

/** Whether this build can do what the method asks for. Windows show no button for what it can't. */
export const isBuilt = (name: MethodName): boolean => !(name in toCome);

export type Contract = typeof contract;
export type MethodName = keyof Contract;

type NamesOfKind<Kind extends string> = {
  [Name in MethodName]: Contract[Name] extends { readonly kind: Kind } ? Name : never;
}[MethodName];
export type RequestName = NamesOfKind<'request'>;
export type NoticeName = NamesOfKind<'notice'>;
export type EventName = NamesOfKind<'event'>;

/** What the main process receives for an operation. */
export type SentBy<Name extends RequestName | NoticeName> = ReturnType<Contract[Name]['shape']>;
/** What the main process answers to a request. */
export type AnswerOf<Name extends RequestName> =
  Contract[Name] extends Request<infer _Given, infer _Sent, infer Answer> ? Answer : never;
/** What the main process pushes with an event. */
export type PushedWith<Name extends EventName> = Parameters<Contract[Name]['shape']>;

type Method<Entry> =
  Entry extends Request<infer Given, infer _Sent, infer Answer>
    ? (...given: Given) => Promise<Answer>
    : Entry extends Notice<infer Given, infer _Sent>
      ? (...given: Given) => void
      : Entry extends Event<infer _Pushed, infer Received>
        ? (callback: (...received: Received) => void) => () => void
        : never;

/** The object that every page finds as `vexaAPI`. */
export type VexaApi = { readonly [Name in MethodName]: Method<Contract[Name]> };
