// Stands in for the identity service and the partner API. It checks what it is sent, and keeps the hash of each master.
import { createHash, type Hash, hash } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import { text } from 'node:stream/consumers';

/**
 * `received` is the running SHA-256 of the bytes that have arrived and `receivedBytes` their
 * count, which is also the offset at which a following chunk must begin.
 */
interface Asset {
  catalogId: string;
  declaredHash: string;
  payload: { captureDate: string; importSource: Record<string, string> };
  contentType?: string;
  ranges: (string | undefined)[];
  received: Hash;
  receivedBytes: number;
  /** Of its master, once every byte has arrived. */
  masterHash?: string;
}

/** A status refuses a request. `cut` hangs up before it is carried out, `lost reply` afterwards; `stall` never answers. */
type Mishap = number | 'cut' | 'lost reply' | 'stall' | undefined;
type Step = 'token' | 'account' | 'catalog' | 'asset' | 'master';
type Reply = [status: number, body?: object];

export async function standInService(apiKey = 'my-key') {
  let challenge = '';
  const service = {
    apiKey,
    entitlement: { status: 'subscriber' } as object,
    catalogId: 'first',
    expiresIn: 3600,
    tokenCount: 0,
    assets: new Map<string, Asset>(),
    steps: [] as Step[],
    /** What happens to the next requests of each step. */
    mishaps: {} as Partial<Record<Step, Mishap[]>>,
    onStep: (_step: Step) => {},
    /** The user agrees in the browser. Answers the address to which they are sent back. */
    agree(address: string): string {
      const query = new URL(address).searchParams;
      // Kept so that giveTokens can check the verifier of the later token request against it.
      challenge = query.get('code_challenge') ?? '';
      return `${query.get('redirect_uri')}?code=the-code&state=${query.get('state')}`;
    },
    /** By file name, the hash of what has arrived. */
    masters: () =>
      Object.fromEntries(
        [...service.assets.values()].map(({ payload, masterHash }) => [
          payload.importSource.fileName,
          masterHash,
        ]),
      ),
  };

  async function giveTokens(request: IncomingMessage): Promise<Reply> {
    const form = Object.fromEntries(new URLSearchParams(await text(request)));
    // The PKCE check: the SHA-256 of the verifier has to equal the challenge that the browser's
    // address carried.
    const isSignIn =
      form.code === 'the-code' && hash('sha256', form.code_verifier ?? '', 'base64url') === challenge;
    if (!isSignIn && form.refresh_token !== 'secret-refresh') return [400];
    // Each grant raises the number in the token, and carryOut accepts just the latest number, so
    // an older access token gets a 401. A refresh answers without a refresh token, so the client
    // has to keep the one it has.
    const tokens = { access_token: `secret-access-${++service.tokenCount}`, expires_in: service.expiresIn };
    return [200, isSignIn ? { ...tokens, refresh_token: 'secret-refresh' } : tokens];
  }

  async function createAsset(request: IncomingMessage, catalogId: string, id: string): Promise<Reply> {
    const { payload } = JSON.parse(await text(request));
    const declaredHash = request.headers['if-none-match'] ?? '';
    if (catalogId !== service.catalogId) return [404];
    if (!/^[0-9a-f]{32}$/.test(id)) return [400];
    // Compares declared hashes, whether or not a master has arrived. A request repeated after a
    // lost reply therefore meets its own empty asset and gets a 412.
    if ([...service.assets.values()].some((asset) => asset.declaredHash === declaredHash)) return [412];
    const received = createHash('sha256');
    service.assets.set(id, { catalogId, declaredHash, payload, ranges: [], received, receivedBytes: 0 });
    return [201];
  }

  async function takeMaster(request: IncomingMessage, id: string): Promise<Reply> {
    const asset = service.assets.get(id);
    if (!asset) return [404];
    const { 'content-range': range, 'content-length': length, 'content-type': contentType } = request.headers;
    // `bytes 0-199229439/199229441` gives first 0 and total 199229441; the last position is passed
    // over. Without a range, first is 0 and the total is the content length.
    const [first = 0, , total = Number(length)] = range?.match(/\d+/g)?.map(Number) ?? [];
    if (!length || (first > 0 && first !== asset.receivedBytes)) return [400];
    // A later chunk is hashed on a copy. If the request breaks off, the loop throws before the
    // asset is changed, and the same chunk can be sent again from the same offset.
    const received = first === 0 ? createHash('sha256') : asset.received.copy();
    for await (const piece of request) received.update(piece);
    Object.assign(asset, { contentType, received, receivedBytes: first + Number(length) });
    asset.ranges.push(range);
    if (asset.receivedBytes === total) asset.masterHash = received.digest('hex');
    return [201];
  }

  async function carryOut(step: Step, request: IncomingMessage): Promise<Reply> {
    const { url = '', headers } = request;
    if (step === 'token') return url === `/ims/token/v3?client_id=${apiKey}` ? giveTokens(request) : [400];
    const isKnown = headers.authorization === `Bearer secret-access-${service.tokenCount}`;
    if (!isKnown || headers['x-api-key'] !== apiKey) return [401];
    if (step === 'account') return [200, { id: 'me', entitlement: service.entitlement }];
    if (step === 'catalog') return [200, { id: service.catalogId }];
    // The leading slash makes the first piece empty, so the catalog's id is the fourth piece and
    // the asset's id the sixth.
    const [, , , catalogId = '', , id = ''] = url.split('/');
    return step === 'asset' ? createAsset(request, catalogId, id) : takeMaster(request, id);
  }

  const server = createServer(async (request, response) => {
    const step = stepOf(request.url ?? '');
    service.steps.push(step);
    // Runs before the mishap is looked up and before the request is carried out, so a test can
    // change the service, the clock or a file just in time for this request.
    service.onStep(step);
    // Each request uses up one entry. An `undefined` entry lets its request through: `[undefined,
    // 'cut']` spares the first and cuts the second.
    const mishap = service.mishaps[step]?.shift();
    if (mishap === 'stall') return;
    if (mishap === 'cut') return response.destroy();
    // A request that the client breaks off fails while it is read.
    const [status, body]: Reply =
      typeof mishap === 'number' ? [mishap] : await carryOut(step, request).catch(() => [400]);
    if (mishap === 'lost reply') return response.destroy();
    if (status >= 400) return response.writeHead(status).end('refused');
    // Replies other than those for tokens start with a line that is not JSON, which the client has
    // to strip before it parses them.
    const guard = step === 'token' ? '' : 'while (1) {}\n';
    return response
      .writeHead(status, { 'content-type': 'application/json' })
      .end(guard + (JSON.stringify(body) ?? ''));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Object.assign extends the very object that the handlers read. A spread copy would cut the
  // link, and a test that sets `catalogId` or `mishaps` would change nothing.
  return Object.assign(service, {
    address: `http://127.0.0.1:${Object(server.address()).port}`,
    // Closing alone would wait for requests that were stalled; their connections have to be ended
    // too.
    [Symbol.dispose]: () => server.close().closeAllConnections(),
  });
}

/**
 * Whatever matches no other step counts as `asset`.
 */
function stepOf(url: string): Step {
  if (url.startsWith('/ims/')) return 'token';
  if (url === '/v2/account') return 'account';
  if (url === '/v2/catalog') return 'catalog';
  return url.endsWith('/master') ? 'master' : 'asset';
}
