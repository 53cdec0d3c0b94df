// What requests pass before a route sees them.
import type { HttpBindings } from '@hono/node-server';
import type { Context, MiddlewareHandler } from 'hono';
import { isForbidden, loginStatusOf, visitorOf } from '../access/admission.ts';
import { sendFailure, sendJson } from './answers.ts';

export type RouteEnvironment = { Bindings: HttpBindings };
export type RouteContext = Context<RouteEnvironment>;
export type Guard = MiddlewareHandler<RouteEnvironment>;

export const visitorIn = ({ env }: RouteContext) => visitorOf(env.incoming);

/**
 * The headers are set after `next()`, when there is an answer to put them on. This guard stands
 * first in `guardsOfEveryRoute`, so the 403 of `requireOwnPage` and the answer to an error thrown
 * in a route carry them too.
 */
const commonHeaders: Guard = async (context, next) => {
  await next();
  context.res.headers.set('cache-control', 'no-store');
  context.res.headers.set('x-content-type-options', 'nosniff');
  context.res.headers.set('cross-origin-resource-policy', 'same-origin');
};

const requireOwnPage: Guard = async (context, next) =>
  isForbidden(visitorIn(context)) ? sendFailure(403, 'Forbidden') : next();

export const guardsOfEveryRoute = [commonHeaders, requireOwnPage];

/**
 * Without a call of `next()` the chain ends here, so a refused request neither waits for a turn
 * nor reaches its handler.
 */
export const requireLogin: Guard = async (context, next) =>
  loginStatusOf(visitorIn(context)).authenticated
    ? next()
    : sendJson(401, { ok: false, authRequired: true, error: 'Authentication required' });
