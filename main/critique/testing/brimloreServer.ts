import { once } from 'node:events';
import { createServer } from 'node:http';
import { text } from 'node:stream/consumers';

/** Stands in for the Brimlore server. It answers everything alike; with a status of 0, not at all. */
export async function startBrimloreServer(status = 200, body = '') {
  const received: { url?: string; authorization?: string; body: string }[] = [];
  const server = createServer(async (request, response) => {
    received.push({
      url: request.url,
      authorization: request.headers.authorization,
      body: await text(request),
    });
    if (status) response.writeHead(status).end(body);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  return {
    url: `http://127.0.0.1:${typeof address === 'object' && address?.port}`,
    received,
    [Symbol.dispose]() {
      server.close();
      server.closeAllConnections();
    },
  };
}
