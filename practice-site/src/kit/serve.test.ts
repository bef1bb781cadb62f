/*
 * Tests how the site serves requests, from the client's call to the handler and back over a real
 * connection. Each test that makes calls starts its own site with a few small routes, then checks
 * the reply and what the site kept: rows, files, faults and the list of requests. Closing a site
 * rejects if it has recorded faults, so an unexpected fault fails a test even when its assertions
 * hold. Tests that cause faults on purpose must empty the list before they end.
 */
import { call, callAt, endpoint, numberAsText } from '@velmora/core/http/endpoint';
import { createHttpClient } from '@velmora/core/http/http-client';
import * as v from 'valibot';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startPracticeSite, type PracticeSite } from '../practice-site';
import { personRow } from '../shared/people';
import { eventStream } from './event-stream';
import type { Feature } from './feature';
import { found, refusal } from './refusal';
import { serve, type Route } from './serve';
import { unfoldBrackets } from './unfold-brackets';

async function siteWith(...routes: Route[]) {
  const site = await startPracticeSite({ features: [{ routes }] });
  // Registered right after the start, so the site is closed even if a later step or assertion
  // throws.
  onTestFinished(() => site.close());
  const token = site.tokens.signIn('lin').access_token;
  const tokens = { token: () => token, ensure: async () => token };
  return { site, http: createHttpClient({ baseUrl: site.address, tokens, fetch }) };
}

const wordShape = v.object({ word: v.string() });
/**
 * This path and the next overlap on purpose: /rows/groups fits both patterns.
 */
const oneRowEndpoint = endpoint({ method: 'GET', path: '/rows/:id', answer: wordShape });
const groupsEndpoint = endpoint({ method: 'GET', path: '/rows/groups', answer: wordShape });
const eventsEndpoint = endpoint({ method: 'POST', path: '/events', whenLost: 'unsure', answer: 'events' });

test('a fixed path part wins over a parameter, and a parameter arrives as it was given', async () => {
  // The route with the parameter comes first, so choosing by order of declaration would answer the
  // second call with the word "groups" and fail.
  const { http } = await siteWith(
    serve(oneRowEndpoint, ({ params }) => ({ word: params.id })),
    serve(groupsEndpoint, () => ({ word: 'the groups' })),
  );
  expect(await call(http, groupsEndpoint)).toEqual({ word: 'the groups' });
  // Each id breaks if encoding is skipped or done twice. A bare slash would add a path part, a
  // bare ? or # would end the path, and 100%25 decoded once too often would become 100%.
  for (const id of ['a/b c', '100%25', '木作?#'])
    expect(await call(http, oneRowEndpoint, { params: { id } })).toEqual({ word: id });
});

// Each case declares its item just once; the clash is with one that the site already has. The
// channel, for instance, is the one that all windows of a person share.
test.each<[string, Feature]>([
  ['route', { routes: [serve({ ...oneRowEndpoint, path: '/media/:other' }, () => ({ word: '' }))] }],
  ['stream', { streams: { my_computers: { rows: () => ({}) } } }],
  ['seed', { seeds: { people: { plant() {} } } }],
  ['channel', { channels: [{ name: 'App.User.User.:id', admits: () => true }] }],
])('a %s that is declared twice keeps the site from starting', async (kind, feature) => {
  await expect(startPracticeSite({ features: [feature] })).rejects.toThrow(new RegExp(`${kind} .* twice`));
});

test('a key that is not declared is refused, however deep it lies', async () => {
  // The check has to look through optional, union, nullable and array wrappers to reach a row.
  // Inside more, extra keys are allowed because that object is loose.
  const rowShape = v.object({ word: v.string(), more: v.optional(v.looseObject({ note: v.string() })) });
  const listShape = v.object({
    rows: v.array(v.nullable(v.union([rowShape, v.object({ id: v.number() })]))),
  });
  const saveEndpoint = endpoint({
    method: 'PUT',
    path: '/list',
    body: listShape,
    whenLost: 'again',
    answer: 'none',
  });
  const { http } = await siteWith(serve(saveEndpoint, () => {}));
  // The cast lets a test send keys that the types would refuse.
  const send = (...rows: object[]) =>
    callAt(http, saveEndpoint, '/list', { body: { rows } as v.InferInput<typeof listShape> });

  // Accepted: the key any lies in the loose object, and the second row fits the other option of
  // the union.
  await send({ word: '一', more: { note: '', any: 1 } }, { id: 2 });
  // The error's key is the path to the field, with rows counted from 0, so the second row is
  // rows.1.
  await expect(send({ word: '一' }, { word: '二', client_key: 'a' })).rejects.toMatchObject({
    status: 422,
    data: { errors: { 'rows.1.client_key': [expect.any(String)] } },
  });
});

test('a query and a form arrive parsed, and a file comes back byte for byte, whole or in a range', async () => {
  const uploadEndpoint = endpoint({
    method: 'POST',
    path: '/upload',
    query: v.object({
      page: numberAsText,
      sorts: v.array(v.object({ by: v.string(), place: numberAsText })),
    }),
    form: v.object({ ids: v.array(v.string()), file: v.file() }),
    whenLost: 'again',
    does: 'set',
    answer: v.object({ url: v.string(), given: v.unknown() }),
  });
  const { http } = await siteWith(
    serve(uploadEndpoint, async ({ query, form }, { files }) => ({
      url: files.urlOf(files.put(new Uint8Array(await form.file.arrayBuffer()), form.file).id),
      given: { query, ids: form.ids },
    })),
  );
  const query = { page: 2, sorts: [{ by: '名稱', place: 3 }] };
  // The bytes are not valid UTF-8, so any detour through text would change them. The slash in the
  // name must be encoded, or it would split the file's address.
  const form = { ids: ['1', '2'], file: new File([new Uint8Array([255, 0, 200, 7])], '圖/1.bin') };
  const { url, given } = await call(http, uploadEndpoint, { query, form });
  // The numbers 2 and 3 travel as text in the query and must reach the handler as numbers again.
  expect(given).toEqual({ query, ids: ['1', '2'] });

  // Fetches without a token, since the address of a stored file needs no sign-in.
  const bytesOf = async (range?: string) => {
    const response = await fetch(url, { headers: range ? { range } : {} });
    return [response.status, ...new Uint8Array(await response.arrayBuffer())];
  };
  expect(await bytesOf()).toEqual([200, 255, 0, 200, 7]);
  // With four bytes, 1-2 includes both ends and gives 0 and 200, -1 means the last byte, and 4-
  // starts just past the end, which gives 416 and no body.
  expect(await bytesOf('bytes=1-2')).toEqual([206, 0, 200]);
  expect(await bytesOf('bytes=-1')).toEqual([206, 7]);
  expect(await bytesOf('bytes=4-')).toEqual([416]);

  await expect(call(http, uploadEndpoint, { query: { ...query, page: 'two' }, form })).rejects.toMatchObject({
    status: 422,
    data: { errors: { page: [expect.any(String)] } },
  });
});

// Indexes that count up from 0 make a list, while a lone 7 stays a key, and an unclosed bracket is
// part of the name. The last case needs JSON.parse, because __proto__ in an object literal would
// set the prototype instead of a key.
test.each([
  ['a[]=1&a[]=2&b=3', { a: ['1', '2'], b: '3' }],
  ['f[0][in][0]=x&f[1][is]=y', { f: [{ in: ['x'] }, { is: 'y' }] }],
  ['byId[7]=x&odd[=y', { byId: { 7: 'x' }, 'odd[': 'y' }],
  ['__proto__[x]=1', JSON.parse('{ "__proto__": { "x": "1" } }') as object],
])('the brackets of %s unfold', (query, fields) => {
  expect(unfoldBrackets(new URLSearchParams(query))).toEqual(fields);
});

test('a thrown refusal becomes a response, and after a fault in a handler or in background work `close` rejects', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => error.mockRestore());
  const { site, http } = await siteWith(
    serve(oneRowEndpoint, ({ params }, { tables, run }) => {
      // The background work starts before the lookup refuses the request, so one call yields both
      // a 404 and a fault.
      if (params.id === 'later') run(() => Promise.reject(new Error('in the background')));
      return { word: found(tables.people.get(params.id), '沒有這個人。').name };
    }),
    // @ts-expect-error A key that the endpoint does not declare is a type error.
    serve(groupsEndpoint, () => ({ renamed: '' })),
  );
  await expect(call(http, oneRowEndpoint, { params: { id: 'nobody' } })).rejects.toThrow('沒有這個人。');
  // A refusal is an ordinary response and is not recorded as a fault.
  expect(site.faults).toEqual([]);

  await expect(call(http, oneRowEndpoint, { params: { id: 'later' } })).rejects.toMatchObject({
    status: 404,
  });
  // A reply that does not fit the endpoint's shape is the site's own mistake: a 500 for the client
  // and a fault for the test.
  await expect(call(http, groupsEndpoint)).rejects.toMatchObject({ status: 500 });
  await expect(site.close()).rejects.toThrow(/in the background.*GET \/rows\/groups failed/);
  // Without this, the close that siteWith registered would reject over the same faults.
  site.faults.length = 0;
});

test('events arrive while the handler is at work, and it learns that the client has left', async () => {
  let hasLeft = false;
  const { http } = await siteWith(
    serve(eventsEndpoint, (_, site) =>
      eventStream(async ({ send, signal }) => {
        send('text', { text: '好' });
        signal.addEventListener('abort', () => (hasLeft = true));
        // The loop has no exit of its own; it ends when pause rejects because the signal aborts.
        for (;;) await site.pause(10, signal);
      }),
    ),
  );
  const reader = (await call(http, eventsEndpoint)).body!.pipeThrough(new TextDecoderStream()).getReader();
  // The handler is still looping here, so the event can only arrive if it is sent at once and not
  // held until the work ends.
  expect((await reader.read()).value).toBe('event: text\ndata: {"text":"好"}\n\n');
  expect(hasLeft).toBe(false);
  await reader.cancel();
  await expect.poll(() => hasLeft).toBe(true);
});

test('a stream that is cut breaks after what was sent, and a request that is cut gets no response', async () => {
  const { site, http } = await siteWith(
    serve(eventsEndpoint, () =>
      eventStream(({ send, cut }) => {
        send(null, 1);
        cut();
      }),
    ),
  );
  const reader = (await call(http, eventsEndpoint)).body!.pipeThrough(new TextDecoderStream()).getReader();
  expect((await reader.read()).value).toBe('data: 1\n\n');
  // A cut shows up as an error, whereas a normal end would resolve with done.
  await expect(reader.read()).rejects.toThrow(TypeError);

  site.disturb({ path: eventsEndpoint.path, cut: true });
  await expect(call(http, eventsEndpoint)).rejects.toThrow(TypeError);
  // Two calls were made, but the one that was cut before any response is not listed.
  expect(site.askedFor(eventsEndpoint)).toHaveLength(1);
});

// Held as a request, the handler runs only after the release and reads the new name. Held as a
// response, it has already read the old one.
test.each([
  ['request', '後來的名字'],
  ['response', '林怡君'],
] as const)('while one %s is held, a later request overtakes it', async (at, heldName) => {
  const { site, http } = await siteWith(
    serve(oneRowEndpoint, ({ params }, { tables }) => ({ word: tables.people.get(params.id)!.name })),
  );
  const readName = async () => (await call(http, oneRowEndpoint, { params: { id: 'lin' } })).word;
  const hold = site.hold(oneRowEndpoint, { at });
  const first = readName();
  // Waiting here makes sure that the first call is held before the row changes; otherwise it could
  // be read on either side of the patch.
  await hold.arrived();
  site.tables.people.patch('lin', { name: '後來的名字' });
  expect(await readName()).toBe('後來的名字');
  expect(site.askedFor(oneRowEndpoint)).toHaveLength(1);
  hold.release();
  expect(await first).toBe(heldName);
});

test('a response is lost after the work was done, and a stream whose response is lost ends', async () => {
  let hasLeft = false;
  const { site, http } = await siteWith(
    serve(oneRowEndpoint, ({ params }, { tables }) => ({
      word: tables.people.patch(params.id, { name: '新' })!.name,
    })),
    serve(eventsEndpoint, () =>
      eventStream(async ({ signal }) => {
        // Nothing else ends this work, so hasLeft turns true only if losing the response also
        // aborts the signal.
        await new Promise((resolve) => signal.addEventListener('abort', resolve));
        hasLeft = true;
      }),
    ),
  );
  // No path is given, so this covers the calls to both endpoints below.
  site.disturb({ loseResponse: true });
  await expect(call(http, oneRowEndpoint, { params: { id: 'lin' } })).rejects.toThrow(TypeError);
  // The client saw only a broken connection, yet the row has changed and the request is listed
  // with status 200.
  expect([site.tables.people.get('lin')!.name, site.askedFor(oneRowEndpoint)[0]?.status]).toEqual([
    '新',
    200,
  ]);
  await expect(call(http, eventsEndpoint)).rejects.toThrow(TypeError);
  await expect.poll(() => hasLeft).toBe(true);
});

test.each(['refused', 'failed'])(
  'a %s route leaves no row, no file and no event behind, but its background work does',
  async (outcome) => {
    const { site, http } = await siteWith(
      serve(oneRowEndpoint, async (_, { tables, files, live, run }) => {
        // Overwrites a file that exists before the call and removes it further down, so undoing
        // must bring back the old bytes and not merely drop new ones.
        files.put('new', { name: 'a.txt', type: 'text/plain', id: 'kept' });
        tables.people.remove('lin');
        tables.people.patch('chen', { name: '後來的名字' });
        live.broadcast('rows', 'changed', 'by the route');
        // Splits the writes across an await, so those made after it must be undone as well.
        await Promise.resolve();
        files.remove('kept');
        tables.people.put(personRow('later', '後來的人'));
        run(() => tables.people.patch('wu', { name: '背景' }));
        if (outcome === 'refused') return refusal(422, 'No');
        throw new Error('broken');
      }),
    );
    site.files.put('old', { name: 'a.txt', type: 'text/plain', id: 'kept' });
    const log = vi.spyOn(console, 'error').mockReturnValue();
    onTestFinished(() => log.mockRestore());
    const people = site.tables.people.all();
    // Listening starts before the call, so an event that slipped out of the route would be
    // received.
    const received = await listenTo(site, 'private-rows');

    await expect(call(http, oneRowEndpoint, { params: { id: '1' } })).rejects.toThrow();
    // Serves as a marker: an event leaked by the route would stand before it in the list, so there
    // is no need to wait for silence.
    site.live.broadcast('rows', 'changed', 'afterwards');
    await expect.poll(() => received).toEqual(['afterwards']);
    // Compares the whole list in order, so the removed person must also return to the same place.
    expect(site.tables.people.all()).toEqual(
      people.map((person) => (person.id === 'wu' ? { ...person, name: '背景' } : person)),
    );
    expect(site.files.bytes('kept')?.toString()).toBe('old');
    site.faults.length = 0;
  },
);

/** Returns a list that grows with the data of each event on the channel. */
async function listenTo(site: PracticeSite, channel: string): Promise<unknown[]> {
  const received: unknown[] = [];
  const socket = new WebSocket(`${site.address.replace('http', 'ws')}/app/${site.live.key}`);
  socket.on('message', (text: Buffer) => {
    // The data of an event is JSON inside JSON, hence the second parse wherever it is used.
    const { event, data } = JSON.parse(text.toString()) as { event: string; data: string };
    if (event === 'changed') received.push(JSON.parse(data));
    // Subscribing has to wait for this first event, because the authorization is made for the
    // socket id that it brings.
    if (event !== 'pusher:connection_established') return;
    const { socket_id: socketId } = JSON.parse(data) as { socket_id: string };
    const subscription = { channel, ...site.live.authorize(socketId, channel) };
    socket.send(JSON.stringify({ event: 'pusher:subscribe', data: subscription }));
  });
  // Returns only once the site knows the subscription; a broadcast sent earlier could be missed.
  await expect.poll(() => site.live.channels()).toEqual([channel]);
  return received;
}
