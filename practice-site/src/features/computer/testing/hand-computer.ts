/*
 * Plays a Computer in tests: it reports one over HTTP, waits until the site has a request for it,
 * takes that request and sends back whatever answer the test chooses. The key from the report goes
 * along with each look for waiting requests, so one test can keep several Computers apart by
 * giving them different keys.
 */
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RequestAnswer, SignedEnvelope } from '@velmora/core/platform/signed-request';
import { reportComputerEndpoint } from '@velmora/core/work-folder/computer-endpoints';
import { vi } from 'vitest';
import { REQUEST_WIRES, type Asker } from '../computers';

/** Reports a Computer whose requests the test takes and answers by hand. */
export async function reportHandComputer(http: HttpClient, key = 'hand-computer') {
  const { data } = await call(http, reportComputerEndpoint, {
    body: { key, name: '測試電腦', platform: 'linux', kinds: [], abilities: ['browser'], browser_kinds: [] },
  });

  return {
    id: data.id,
    key,
    /** Waits for the next request of a runner, and takes it. */
    async take(runner: Asker['runner']) {
      const wire = REQUEST_WIRES[runner];
      const waiting = async () => (await call(http, wire.waiting, { query: { computer_key: key } })).data[0];
      // While nothing waits, the lookup gives undefined, so the poll goes on until an id comes,
      // and rejects after five seconds.
      const params = { id: await vi.waitUntil(waiting, { timeout: 5_000 }) };
      const { payload } = JSON.parse((await call(http, wire.take, { params })).data!) as SignedEnvelope;
      return {
        request: JSON.parse(payload) as Record<string, unknown>,
        answer: (body: RequestAnswer) => call(http, wire.answer, { params, body }),
      };
    },
  };
}
