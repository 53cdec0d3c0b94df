// Every route, in the order in which they are tried. Each calls one function that knows nothing of HTTP.
import { mapValues } from 'es-toolkit';
import { type Handler, Hono } from 'hono';
import { messageOf } from '../../../common/base/errors.ts';
import type { UnknownRecord } from '../../../common/base/json.ts';
import type { Outcome } from '../../../common/base/outcome.ts';
import {
  PREVIEW_HEADERS,
  REMOTE_ICON_PATH,
  REMOTE_MANIFEST_PATH,
  REMOTE_PREVIEW_PATH,
  REMOTE_THUMBNAIL_PATH,
  REMOTE_WEB_PATH,
  type RemoteActions,
  type RemoteAnswers,
} from '../../../common/remote/routes.ts';
import { loginStatusOf, REMOTE_AUTH_COOKIE_NAME } from '../access/admission.ts';
import { logIn, loginWaitMs } from '../access/login.ts';
import { readStoredEdit } from '../editing/sessions.ts';
import { queueRemoteExport } from '../export.ts';
import { resolveFilePath } from '../listing/fileIds.ts';
import { readRemoteFileMeta, readRemoteThumbMeta } from '../listing/fileMeta.ts';
import { listRemoteFiles, listRemoteFilterOptions } from '../listing/listFiles.ts';
import { setRemoteColorLabel, setRemoteRating, setRemoteTags } from '../marks.ts';
import { runRemoteOrganize } from '../organize.ts';
import { type RemotePreview, readPreviewJpegResult } from '../pictures/preview.ts';
import { readThumbnailBuffer, remoteThumbStatus } from '../pictures/thumbnails.ts';
import { getRemoteWebStatus } from '../status.ts';
import { JPEG_MIME, readJsonBody, sendBuffer, sendFailure, sendJson, sendLargeJson } from './answers.ts';
import {
  type Guard,
  guardsOfEveryRoute,
  type RouteContext,
  type RouteEnvironment,
  requireLogin,
  visitorIn,
} from './guards.ts';
import { createPace, oneAtATime } from './limits.ts';
import { REMOTE_MANIFEST, sendIcon, sendPage } from './page.ts';

/** Who may use a route. Where no password is needed, everyone counts as logged in. */
const GUARDS = { everyone: [], loggedIn: [requireLogin] } satisfies Record<string, Guard[]>;
type Access = keyof typeof GUARDS;

type AddRoute = (
  method: 'GET' | 'POST',
  path: string,
  access: Access,
  ...handlers: Handler<RouteEnvironment>[]
) => void;

/**
 * Handlers run in the order in which they were added, and a route that answers does not call
 * `next()`. The order here therefore matters: the common guards come before all routes, and the
 * last `requireLogin` sees only requests that no route has answered.
 */
export function createRoutes(): Hono<RouteEnvironment> {
  const app = new Hono<RouteEnvironment>();
  app.use(...guardsOfEveryRoute);
  addRoutes((method, path, access, ...handlers) => app.on(method, [path], ...GUARDS[access], ...handlers));
  // Without a login, all other addresses get the same answer, so nobody learns which of them exist.
  app.use(requireLogin);
  app.notFound(() => sendFailure(404, 'Not found'));
  // Errors thrown by routes end here, except those of actions, which `answerAction` turns into
  // answers itself. The message goes both to the log, cut to 1000 characters, and to the phone.
  app.onError((error) => {
    console.error('[remote-web] request failed:', String(error).slice(0, 1000));
    return sendFailure(500, String(error));
  });
  return app;
}

/**
 * Routes are added only through `add`, which demands an `Access`, so none can be added without
 * saying who may use it. The helpers below all end in `add` and differ in how they make the
 * answer.
 */
function addRoutes(add: AddRoute): void {
  /** Adds a route that answers GET with JSON. */
  const answer = <Path extends keyof RemoteAnswers>(
    path: Path,
    access: Access,
    read: (context: RouteContext) => Promise<RemoteAnswers[Path]>,
    ...guards: Guard[]
  ) => add('GET', path, access, ...guards, async (context) => sendJson(200, await read(context)));

  add('GET', '/', 'everyone', (context) => context.redirect(REMOTE_WEB_PATH));
  add('GET', REMOTE_WEB_PATH, 'everyone', sendPage);
  // Hono tells a path with a slash at its end from one without, so both are added.
  add('GET', `${REMOTE_WEB_PATH}/`, 'everyone', sendPage);
  add('GET', REMOTE_MANIFEST_PATH, 'everyone', () => sendJson(200, REMOTE_MANIFEST));
  add('GET', REMOTE_ICON_PATH, 'everyone', sendIcon);
  answer('/api/status', 'everyone', getRemoteWebStatus);
  answer('/api/auth/status', 'everyone', async (context) => {
    const visitor = visitorIn(context);
    return { ...loginStatusOf(visitor), waitMs: loginWaitMs(visitor.address) };
  });
  // Login does not go through `action`, because it sets a cookie and answers a wrong password with
  // 401 instead of 400.
  add('POST', '/api/auth/login', 'everyone', answerLogin);

  /** Adds a route that answers POST. When `run` answers a failure, the status is 400. */
  const action = <Path extends keyof RemoteActions>(
    path: Path,
    access: Access,
    run: (request: Request, address: string) => Promise<Outcome<RemoteActions[Path]['answer']>>,
  ) => add('POST', path, access, (context) => answerAction(run(context.req.raw, visitorIn(context).address)));
  action('/api/organize/run', 'loggedIn', runRemoteOrganize);
  action('/api/export/run', 'loggedIn', withBody(queueRemoteExport));
  action('/api/rating/set', 'loggedIn', withMarks(setRemoteRating));
  action('/api/color-label/set', 'loggedIn', withMarks(setRemoteColorLabel));
  action('/api/custom-tags/set', 'loggedIn', withMarks(setRemoteTags));

  // Both routes below share these turns, so a device that has not yet taken its listing also waits
  // for its filter options. Previews get a separate `oneAtATime()` further down, so that a slow
  // listing does not hold them up, nor they the listing.
  const inTurn = oneAtATime();
  add('GET', '/api/thumb-status', 'loggedIn', () => sendJson(200, remoteThumbStatus()));
  add('GET', '/api/files', 'loggedIn', inTurn, async ({ req }) =>
    sendLargeJson(req.raw, await listRemoteFiles(req.query())),
  );
  answer('/api/filter-options', 'loggedIn', ({ req }) => listRemoteFilterOptions(req.query()), inTurn);

  /** Adds a route whose path is followed by a file's id. `send` gets the path of that file. */
  const file = (
    path: string,
    access: Access,
    send: (filePath: string, context: RouteContext) => Promise<Response>,
    ...guards: Guard[]
  ) =>
    add('GET', `${path}:id`, access, ...guards, async (context) => {
      // The id is appended to `path` as it stands, so `path` has to end in a slash: '/api/edit/'
      // becomes '/api/edit/:id'. When no file is found for the id, the answer is 404 and `send` is
      // not called.
      const filePath = await resolveFilePath(context.req.param('id') ?? '');
      return filePath ? send(filePath, context) : sendFailure(404, 'File not found');
    });
  /** The same for an answer in JSON. */
  const answerOf = <Path extends keyof RemoteAnswers>(
    path: Path,
    access: Access,
    read: (filePath: string) => Promise<RemoteAnswers[Path]>,
  ) => file(path, access, async (filePath) => sendJson(200, await read(filePath)));
  answerOf('/api/thumbnail-meta/', 'loggedIn', async (filePath) => ({
    ok: true,
    ...(await readRemoteThumbMeta(filePath)),
  }));
  answerOf('/api/file-meta/', 'loggedIn', readRemoteFileMeta);
  file(REMOTE_THUMBNAIL_PATH, 'loggedIn', answerThumbnail);
  file(REMOTE_PREVIEW_PATH, 'loggedIn', answerPreview, oneAtATime());
  answerOf('/api/edit/', 'loggedIn', async (filePath) => ({ ok: true, ...readStoredEdit(filePath) }));
}

/**
 * The body is read inside the async function, so one that cannot be read rejects the promise, and
 * `answerAction` answers 500 without `run` being called.
 */
function withBody<Answer>(run: (body: UnknownRecord) => Promise<Answer>) {
  return async (request: Request) => run(await readJsonBody(request));
}

/** Limits how many photos a device marks each second: the windows draw every one of them anew. */
const paceMarks = createPace({ atOnce: 100, perSecond: 1000 });

/**
 * The three routes for marks share `paceMarks`, so a device cannot get more by switching between
 * them. The price is the number of files, not of requests: after a quiet time, 100 ids go through
 * at once, while 300 wait about 200 ms, since 100 of them are free and the others pass at 1000 a
 * second. A body without a list counts as one.
 */
function withMarks<Answer>(run: (body: UnknownRecord) => Promise<Answer>) {
  return async (request: Request, address: string) => {
    const body = await readJsonBody(request);
    await paceMarks(address, Array.isArray(body.fileIds) ? body.fileIds.length : 1);
    return run(body);
  };
}

/**
 * A failure that `run` foresees comes as an outcome and gives 400; one that it throws gives 500.
 * Because it is caught here, `onError` does not see it and it is not logged.
 */
async function answerAction(running: Promise<Outcome>): Promise<Response> {
  try {
    const outcome = await running;
    return sendJson(outcome.ok ? 200 : 400, outcome);
  } catch (error) {
    return sendFailure(500, messageOf(error));
  }
}

/**
 * Where no password is required, the answer comes before the body is read, and no cookie is set.
 * Otherwise `logIn` gets the address of the visitor and a signal that tells when the request was
 * given up.
 */
async function answerLogin(context: RouteContext): Promise<Response> {
  const visitor = visitorIn(context);
  if (!loginStatusOf(visitor).required)
    return sendJson(200, { ok: true, required: false, authenticated: true });

  // The complaint about a body that is no JSON would quote it, password and all, into the log.
  const { password } = await readJsonBody(context.req.raw).catch((error) => {
    // Whatever is thrown here reaches `onError`, which logs and sends its text. Only the parser's
    // complaint is replaced; other errors pass unchanged.
    throw error instanceof SyntaxError ? new SyntaxError('Request body is not JSON') : error;
  });
  const token = await logIn(
    visitor.address,
    typeof password === 'string' ? password : '',
    context.req.raw.signal,
  );
  if (!token)
    return sendJson(401, { ok: false, required: true, authenticated: false, error: 'Invalid password' });
  // `HttpOnly` keeps the token from scripts in the page, and `SameSite=Lax` keeps it out of POST
  // requests that other sites start. Without an expiry, the browser treats it as a session cookie.
  const cookie = `${REMOTE_AUTH_COOKIE_NAME}=${token}; Path=/; HttpOnly; SameSite=Lax`;
  return sendJson(200, { ok: true, required: true, authenticated: true }, { 'set-cookie': cookie });
}

async function answerThumbnail(filePath: string): Promise<Response> {
  const jpeg = await readThumbnailBuffer(filePath);
  // A missing thumbnail is not an error here: 202 says that it is still pending. The body is then
  // JSON instead of a picture, so the caller has to look at the status and not just at success.
  return jpeg ? sendBuffer(200, jpeg, JPEG_MIME) : sendJson(202, { ok: false, pending: true });
}

async function answerPreview(filePath: string, context: RouteContext): Promise<Response> {
  // Only the exact value 'crop-edit' turns on the crop frame; any other mode, or none, gives the
  // ordinary preview. The signal lets the reading learn that the phone has gone.
  const preview = await readPreviewJpegResult(filePath, {
    cropEditFrame: context.req.query('mode') === 'crop-edit',
    signal: context.req.raw.signal,
  });
  if (!preview) return sendFailure(404, 'Preview not found');
  return sendBuffer(200, preview.buffer, JPEG_MIME, headersOf(preview));
}

function headersOf({ state, rotation, baseRotation90, sourceRotation90 }: RemotePreview) {
  const values = {
    [PREVIEW_HEADERS.sourceOrientation]: state.sourceOrientation,
    [PREVIEW_HEADERS.pixelsUpright]: state.pixelsUpright,
    [PREVIEW_HEADERS.displayWidth]: state.displayWidth,
    [PREVIEW_HEADERS.displayHeight]: state.displayHeight,
    [PREVIEW_HEADERS.overlayRotation]: state.overlayTransform.rotation,
    [PREVIEW_HEADERS.overlaySwapAxes]: state.overlayTransform.swapAxes,
    [PREVIEW_HEADERS.renderedRotation]: rotation,
    [PREVIEW_HEADERS.renderedBaseRotation90]: baseRotation90,
    [PREVIEW_HEADERS.sourceRotation90]: sourceRotation90,
  };
  // Headers carry only text, so numbers and booleans are brought into one form: 90 becomes '90',
  // true becomes '1' and false '0'. A reader must compare with '1' and not with 'true'.
  return mapValues(values, (value) => String(Number(value)));
}
