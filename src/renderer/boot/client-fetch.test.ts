/*
 * Checks how the page's fetch and the file upload mark requests to the site and what they do once
 * the site refuses them. Before each test a new fetch is built around a fake one, which records
 * each call in `sent` and replies from the queue `answers`, while both callbacks write to the one
 * list `told`. A test therefore fills `answers` first, makes its requests and then compares the
 * lists. The upload test has its own fake and holds the refusal itself.
 */
import type { UpdateRequiredAnswer } from '@velmora/core/http/update-required';
import { UPDATE_REQUIRED_FALLBACK_MESSAGE } from '@velmora/core/http/update-required';
import { FileUploadFailed } from '@velmora/core/web/platform/browser-file-upload';
import { beforeEach, expect, test } from 'vitest';
import { createClientFetch } from './client-fetch';
import { createClientFileUpload } from './client-file-upload';

const SITE = 'https://site.example';
const OUTDATED = { message: '請更新', updateUrl: 'https://site.example/get', minimumBuild: 30 };
const PHONE_OWED = { message: '', code: 'phone_verification_required' };

let sent: { address: string; headers: Headers }[];
let answers: (Response | Promise<Response>)[];
let told: (UpdateRequiredAnswer | 'phone')[];
let clientFetch: typeof fetch;

beforeEach(() => {
  sent = [];
  answers = [];
  told = [];
  clientFetch = createClientFetch({
    fetch: async (input, init) => {
      sent.push({
        address: input instanceof Request ? input.url : String(input),
        headers: new Headers(init?.headers),
      });
      // Replies are used up in the order of the calls. Once the queue is empty, a call gets a 200
      // with an empty JSON object, so tests that don't care about the reply can leave it empty.
      return answers.shift() ?? new Response('{}');
    },
    siteAddress: SITE,
    platform: 'windows',
    build: 25,
    onUpdateRequired: (answer) => told.push(answer),
    onPhoneVerifyRequired: () => told.push('phone'),
  });
});

const refused = (status: number, body: unknown) => new Response(JSON.stringify(body), { status });

test('sends the program name only to the site, in whatever form the address is given', async () => {
  // The caller's own build `1` must give way to 25, while its `Accept` header has to pass through.
  await clientFetch(`${SITE}/a`, { headers: { 'X-Client-Build': '1', Accept: 'text/plain' } });
  await clientFetch(new URL(`${SITE}/b`));
  // There is no `init` here, so the headers must be copied from the Request. Headers given in
  // `init` replace those of a Request, and `image/png` would otherwise be lost.
  await clientFetch(new Request(`${SITE}/c`, { headers: { Accept: 'image/png' } }));
  // This address begins with the same text as the site's but has another origin, so comparing only
  // the beginnings would wrongly send the headers here.
  await clientFetch('https://site.example.evil.example/d');
  // Without a base, a relative address can't be parsed: `URL.parse` returns null, and the request
  // is passed on without the headers.
  await clientFetch('/e');

  expect(
    sent.map(({ headers }) => [headers.get('X-Client-Platform'), headers.get('X-Client-Build')]),
  ).toEqual([
    ['windows', '25'],
    ['windows', '25'],
    ['windows', '25'],
    [null, null],
    [null, null],
  ]);
  expect(sent.slice(0, 3).map(({ headers }) => headers.get('Accept'))).toEqual([
    'text/plain',
    null,
    'image/png',
  ]);
});

test('the first 426 is final: the site gets no further request, and each has the same response', async () => {
  // Both requests are sent before either refusal has been read. Whichever body is read second
  // finds the refusal already set, so `later` is not reported.
  answers = [refused(426, OUTDATED), refused(426, { ...OUTDATED, message: 'later' })];
  const [first] = await Promise.all([clientFetch(`${SITE}/a`), clientFetch(`${SITE}/b`)]);
  expect(await first.json()).toEqual(OUTDATED);

  const local = await clientFetch(`${SITE}/c`);
  expect([local.status, await local.json()]).toEqual([426, OUTDATED]);
  await clientFetch('https://elsewhere.example/picture');
  expect(sent.map(({ address }) => address)).toEqual([
    `${SITE}/a`,
    `${SITE}/b`,
    'https://elsewhere.example/picture',
  ]);
  expect(told).toEqual([OUTDATED]);
});

test('a 426 without a message gets our own message and the download page', async () => {
  // This body is not JSON and offers neither a message nor an address, so both come from fallbacks
  // and the minimum build is null.
  answers = [new Response('<html>', { status: 426 })];
  await clientFetch(`${SITE}/a`);
  expect(told).toEqual([
    { message: UPDATE_REQUIRED_FALLBACK_MESSAGE, updateUrl: `${SITE}/download`, minimumBuild: null },
  ]);
});

test('an unverified phone is reported once, and other refusals are not', async () => {
  // The first 403 has no code, so it must not use up the single report. The other two are under
  // way together, and only the check after reading the body keeps the second one quiet.
  answers = [refused(403, { message: 'No.' }), refused(403, PHONE_OWED), refused(403, PHONE_OWED)];
  await clientFetch(`${SITE}/a`);
  expect(told).toEqual([]);
  const [answer] = await Promise.all([clientFetch(`${SITE}/b`), clientFetch(`${SITE}/c`)]);
  expect(told).toEqual(['phone']);
  expect(await answer.json()).toEqual(PHONE_OWED);
});

test('uploads send the program name to both addresses of the site, and end with its first 426', async () => {
  const uploads: { url: string; headers: Record<string, string> }[] = [];
  // The upload keeps no refusal of its own: it hands one out through `onUpdateRequired` and asks
  // for it through `buildRefusal` before each upload to the site.
  let buildRefusal: UpdateRequiredAnswer | null = null;
  const upload = createClientFileUpload({
    fileUpload: {
      async send(address) {
        uploads.push(address);
        if (address.url.endsWith('/old')) throw new FileUploadFailed(426, JSON.stringify(OUTDATED));
      },
    },
    siteAddresses: [SITE, 'https://people.example'],
    updateUrl: `${SITE}/download`,
    platform: 'macos',
    build: 25,
    onUpdateRequired: (answer) => (buildRefusal = answer),
    buildRefusal: () => buildRefusal,
  });
  const send = (url: string) => upload.send({ url, headers: { 'X-Key': 'k' } }, new Blob());

  await send('https://people.example/place');
  await send('https://storage.example/place');
  const named = { 'X-Key': 'k', 'X-Client-Platform': 'macos', 'X-Client-Build': '25' };
  expect(uploads.map(({ headers }) => headers)).toEqual([named, { 'X-Key': 'k' }]);

  await expect(send(`${SITE}/old`)).rejects.toMatchObject({ status: 426 });
  // The fake would accept `/new`, so this 426 can only come from the refusal kept after `/old`.
  await expect(send(`${SITE}/new`)).rejects.toMatchObject({ status: 426, answer: JSON.stringify(OUTDATED) });
  expect(buildRefusal).toEqual(OUTDATED);
  // Two accepted uploads and the refused `/old` make three, because the fake records an address
  // before it throws.
  expect(uploads).toHaveLength(3);
});
