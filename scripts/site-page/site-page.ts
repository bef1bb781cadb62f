import { existsSync, readFileSync } from 'node:fs';
import { BROWSER_REQUEST_ARGUMENTS } from '@velmora/core/browser-request/browser-request-kinds';
import { historyEndpointsUnder } from '@velmora/core/history/history-requests';
import { listEndpoint } from '@velmora/core/list-table/list-requests';
import { permissionEndpointsUnder } from '@velmora/core/permission/permission-requests';
import { FOLDER_REQUEST_KINDS } from '@velmora/core/work-folder/folder-request-kinds';
import { SYNC_STREAMS } from '@velmora/sync/local-workspace-store/sync-streams';
import { WorkspaceSchema } from '@velmora/sync/local-workspace-store/workspace-schema';
import type { Endpoint } from '@velmora/core/http/endpoint';
import type * as v from 'valibot';
import { declaredRequests, type DeclaredRequest } from './declared-requests';
import { LIVE_CHANNELS } from './live-channels';
import { REPLY_EVENTS } from './reply-events';
import { shapeWords } from './shape-words';
import { WORDS_OF_ROWS } from './words-of-rows';

export const SITE_PAGE = 'docs/site.md';
export const CHOSEN_NAMES = 'scripts/site-page/chosen-names.txt';

/** Returns the page with its lists made anew. Only the text between a list's two comments changes. */
export async function withLists(page: string): Promise<string> {
  const requests = await declaredRequests();
  const chosen = chosenNames([...requests, ...SHARED_REQUESTS]);
  const lists: Record<string, string[]> = {
    requests: requestLines(requests, chosen),
    'shared requests': SHARED_REQUESTS.map((request) => requestLine(request, chosen)),
    'reply events': Object.entries(REPLY_EVENTS).map(([event, data]) => `- \`${event}\`: \`${data}\``),
    streams: streamLines(),
    tables: tableLines(),
    channels: channelLines(),
    words: WORDS_OF_ROWS.map(({ column, words, chosen = [], file, others }) => {
      const marked = words.map((word) => `\`${chosen.includes(word) ? '~' : ''}${word}\``);
      return `- \`${column}\`: ${marked.join(', ')}. Any other: ${others}. (${linkTo(`packages/${file}`)})`;
    }),
    'folder requests': argumentLines(FOLDER_REQUEST_KINDS),
    'browser requests': argumentLines(BROWSER_REQUEST_ARGUMENTS),
  };
  return Object.entries(lists).reduce((text, [name, lines]) => {
    const [begin, end] = [`<!-- list: ${name} -->\n`, `\n<!-- end -->`];
    const from = text.indexOf(begin) + begin.length;
    const to = text.indexOf(end, from);
    if (from < begin.length || to < 0) throw new Error(`${SITE_PAGE} has no place for the list "${name}".`);
    return `${text.slice(0, from)}\n${lines.join('\n').trim()}\n${text.slice(to)}`;
  }, page);
}

/** Requests that several kinds of things have, such as a history, each under its own path. */
const SHARED_REQUESTS: readonly DeclaredRequest[] = [
  ...from('packages/core/src/history/history-requests.ts', Object.values(historyEndpointsUnder('…'))),
  ...from(
    'packages/core/src/permission/permission-requests.ts',
    Object.values(permissionEndpointsUnder('…')),
  ),
  ...from('packages/core/src/list-table/list-requests.ts', [listEndpoint('/settings/api/…')]),
];

function from(file: string, endpoints: readonly Endpoint[]): DeclaredRequest[] {
  return endpoints.map((endpoint) => ({ endpoint, file }));
}

function requestLines(requests: readonly DeclaredRequest[], chosen: ReadonlyMap<string, string>): string[] {
  let area = '';
  return requests.flatMap((request) => {
    const { path } = request.endpoint;
    const itsArea = `/${path.split('/')[1]}`;
    const line = requestLine(request, chosen);
    if (itsArea === area) return line;
    area = itsArea;
    return ['', `### ${area}`, '', line];
  });
}

function requestLine({ endpoint, file }: DeclaredRequest, chosen: ReadonlyMap<string, string>): string {
  const { method, path, query, body, form, answer } = endpoint;
  const names = chosen.get(`${method} ${path}`) ?? '';
  const words = (part: string, shape: v.GenericSchema, onlyRequired = false) => {
    const itsNames = new RegExp(`\\b${part}: ([^|]+)`).exec(names)?.[1] ?? '';
    return `\`${shapeWords(shape, { chosen: new Set(itsNames.trim().split(' ')), onlyRequired })}\``;
  };
  const parts = [
    `\`${/\bpath\b/.test(names) ? '~' : ''}${method} ${path}\``,
    query && `query ${words('query', query)}`,
    body && `sends ${words('body', body)}`,
    form && `sends the form ${words('body', form)}`,
    answerWords(answer, (shape) => words('answer', shape, true)),
  ];
  return `- ${parts.filter(Boolean).join(' ')} (${linkTo(file)})`;
}

const ANSWERS = { none: '', bytes: 'gets a file', events: 'gets server-sent events' };

function answerWords(answer: Endpoint['answer'], wordsOf: (shape: v.GenericSchema) => string): string {
  if (typeof answer === 'string') return ANSWERS[answer];
  const words = wordsOf(answer);
  return words === '`{}`' || words === '`anything`' ? '' : `gets ${words}`;
}

/** By method and path, the names in a request that this program has introduced. An older site may use others. */
function chosenNames(requests: readonly DeclaredRequest[]): Map<string, string> {
  const declared = new Set(requests.map(({ endpoint: { method, path } }) => `${method} ${path}`));
  const lines = readFileSync(CHOSEN_NAMES, 'utf8')
    .split('\n')
    .filter((line) => /^[A-Z]/.test(line));
  const chosen = new Map(lines.map((line) => [line.split(' | ', 1)[0]!, line.slice(line.indexOf(' | '))]));
  const unknown = [...chosen.keys()].filter((request) => !declared.has(request));
  if (unknown.length > 0) throw new Error(`No file declares these of ${CHOSEN_NAMES}: ${unknown.join(', ')}`);
  return chosen;
}

/** The names of streams and of a parameter that this program has introduced. */
const CHOSEN_IN_STREAMS = new Set([
  'page_body_updates',
  'page_body_copy',
  'earlier_summary with conversation_id',
]);

const streamLines = (): string[] =>
  Object.entries(SYNC_STREAMS).map(([name, stream]) => {
    const mark = (words: string) => (CHOSEN_IN_STREAMS.has(words) ? '~' : '');
    const by = 'by' in stream ? ` with \`${mark(`${name} with ${stream.by}`)}${stream.by}\`` : '';
    return `- \`${mark(name)}${name}\`${by}: ${stream.fills.map((table) => `\`${table}\``).join(', ')}`;
  });

function tableLines(): string[] {
  const inStreams = new Set<string>(Object.values(SYNC_STREAMS).flatMap(({ fills }) => fills));
  return WorkspaceSchema.tables
    .filter(({ localOnly }) => !localOnly)
    .map(({ name, columns }) => {
      const always = inStreams.has(name) ? '' : ', with every connection';
      const written = columns.map((column) => `${column.name}${column.type === 'INTEGER' ? ': number' : ''}`);
      return `- \`${name}\`${always}: \`{id, ${written.join(', ')}}\``;
    });
}

const channelLines = (): string[] =>
  LIVE_CHANNELS.flatMap(({ name, isPresence, isChosen, file, whoJoins, events }) => [
    `- \`${isChosen ? '~' : ''}${isPresence ? 'presence' : 'private'}-${name}\`, for ${whoJoins} (${linkTo(`packages/${file}`)})`,
    ...events.map(
      ([event, data]) => `  - ${eventWords(event)}: ${data.replace(/^\{.*\}/, (shape) => `\`${shape}\``)}`,
    ),
  ]);

const eventWords = (event: string) => (event.startsWith('any') ? event : `\`${event.replace(/^\./, '')}\``);

const argumentLines = (kinds: Record<string, v.GenericSchema>): string[] =>
  Object.entries(kinds).map(
    ([kind, shape]) => `- \`${GIVEN_KINDS.has(kind) ? '' : '~'}${kind}\`: \`${shapeWords(shape)}\``,
  );

/** The names of all other kinds of requests to a computer were introduced by this program. */
const GIVEN_KINDS = new Set(['list_windows', 'upload_asset', 'open']);

function linkTo(file: string): string {
  if (!existsSync(file)) throw new Error(`${file} is gone. Name another file in scripts/site-page.`);
  return `[file](../${file})`;
}
