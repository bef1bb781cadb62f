/*
 * Checks that a request which changes something is neither done twice nor wrongly reported when
 * its answer goes missing. A table gives for each case a press, which calls the client code as the
 * program would, and a count, which reads one number from the site's tables. The test at the end
 * runs every case against two troubles, each on a newly opened site, and compares the count before
 * and after. Some presses also hand over a look-up function, which reads the tables directly and
 * so can find a result whose response never arrived.
 */
import { createEnvironmentCreation } from '@velmora/core/ai-agent/environments/create/create-environment';
import {
  toggleAiConversationArchive,
  toggleAiConversationStar,
} from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { createTaskConversation } from '@velmora/core/ai-agent/requests/task-requests';
import { createOwnScheduledWork } from '@velmora/core/ai-agent/scheduled-work/own-scheduled-work';
import { toggleConversationArchive } from '@velmora/core/conversation/requests/conversation-requests';
import {
  sendConversationMessage,
  sendThreadReply,
} from '@velmora/core/conversation/requests/message-requests';
import { credentialEndpoints } from '@velmora/core/credentials/credential-requests';
import { convertRow } from '@velmora/core/custom-data/row/convert-row';
import { archiveRow, pinRow, trashRow } from '@velmora/core/custom-data/row/row-requests';
import { checkImport, startImport } from '@velmora/core/custom-table/transfer/transfer-requests';
import {
  archivePage,
  createPage,
  duplicatePage,
  setFavorite,
  setLocked,
} from '@velmora/core/document/page-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { deleteAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { makeImagesEndpoint } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { smartFill } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { clipEndpoints } from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import { makePersonalToken } from '@velmora/core/settings/api-access/api-access-requests';
import { ACCESS_SCOPES } from '@velmora/core/settings/api-access/personal-token';
import { addMemoryFact, deleteMemoryFact } from '@velmora/core/settings/memory/memory-requests';
import { removeMember } from '@velmora/core/settings/project/members/member-requests';
import { speakText } from '@velmora/core/speech/speech-requests';
import { newCredentialFormPorts } from '@velmora/hooks/credentials/credential-form-ports';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { messageRecord as aiMessageRecord } from './features/ai-agent/conversations/records';
import { SEEDED_AI } from './features/ai-agent/seed/seeded-conversations';
import { pngOf } from './features/asset/sample-files';
import { messageRecord } from './features/conversation/records';
import { SEEDED_CHATS as CHATS } from './features/conversation/seed/seeded-chats';
import { SEEDED_ROWS, SEEDED_TABLES } from './features/custom-data/seed/seeded-tables';
import { SEEDED_PAGES } from './features/document/seed/seeded-pages';
import { SEEDED_PROJECTS } from './features/people/seeded-projects';
import type { PracticeSite } from './practice-site';

type Tables = PracticeSite['tables'];

const { atrium } = SEEDED_PROJECTS;
/**
 * An 8 by 8 picture of one colour, as base64 text. The filled picture uses it both as the image
 * and as the mask, so the two have the same size.
 */
const IMAGE = pngOf(8, 8, () => [255, 255, 255]).toString('base64');
const SCHEDULE = { mode: 'daily', atHour: 9, atMinute: 0 };

/**
 * Replaces absent values by null, or by an empty title, so that the converted row's page look-up
 * gets the same shape for every page.
 */
const pagesOf = ({ document_pages }: Tables) =>
  document_pages.all().map((page) => ({
    ...page,
    parent_id: page.parent_id ?? null,
    title: page.title ?? '',
    slug: page.slug ?? null,
  }));

/** Finds a new page among the synced ones, as the program does. */
function lookForPage(tables: Tables) {
  // The ids are collected when lookForPage is called, not when the returned function runs. It must
  // therefore be called before the page is requested, as the cases do by passing its result as an
  // argument. With pages a and b beforehand and a, b and c later, the look-up gives c; while
  // nothing has been added it gives null.
  const before = new Set(tables.document_pages.all().map(({ id }) => id));
  return async () => tables.document_pages.all().find(({ id }) => !before.has(id)) ?? null;
}

/** What each request does, and the number that it must change by one. */
test.each<[string, (http: HttpClient, site: PracticeSite) => Promise<unknown>, (tables: Tables) => number]>([
  [
    'a credential',
    async (http) => {
      // The form's ports need the saveTo that this first request returns. It has to come from the
      // same site, so it is fetched inside the press.
      const { saveTo } = await call(http, credentialEndpoints.places);
      const body = { place: 'private', name: '金鑰', type: 'gemini', data: { key: 'k' }, grants: [] };
      return newCredentialFormPorts(http, saveTo).save(body);
    },
    ({ credentials }) => credentials.all().length,
  ],
  [
    'a personal token',
    (http) =>
      makePersonalToken(http, { name: '報表', scopes: [ACCESS_SCOPES[0]!.value], lifetime: '30-days' }),
    ({ personalTokens }) => personalTokens.all().length,
  ],
  [
    'a cloud environment',
    (http) =>
      createEnvironmentCreation({ http, folderPicking: null })('書店', {
        place: 'cloud',
        folder: null,
        pickPlace: {},
        gitHub: null,
      }),
    ({ work_folders }) => work_folders.all().length,
  ],
  [
    'scheduled work',
    (http) =>
      createOwnScheduledWork(http, {
        name: '早報',
        request: '整理早報',
        schedule: SCHEDULE,
        time_zone: 'Asia/Taipei',
        conversation_id: SEEDED_AI.task,
      }),
    ({ scheduledWork }) => scheduledWork.all().length,
  ],
  [
    'a task',
    (http, { tables }) => {
      // The look-up uses the client id 'mine' as the key of the stored message, so it must equal
      // the clientId that is passed below. It assumes that the message exists by the time it is
      // called.
      const findSent = async () => aiMessageRecord(tables.ai_messages.get('mine')!);
      return createTaskConversation(http, { content: '整理', clientId: 'mine', findSent });
    },
    ({ ai_conversations }) => ai_conversations.all().length,
  ],
  [
    'the star of an AI chat',
    (http) => toggleAiConversationStar(http, SEEDED_AI.task, true),
    ({ ai_conversations }) => Number(ai_conversations.get(SEEDED_AI.task)!.is_starred),
  ],
  [
    'an archived AI chat',
    (http) => toggleAiConversationArchive(http, SEEDED_AI.task, true),
    ({ ai_conversations }) => Number(ai_conversations.get(SEEDED_AI.task)!.is_archived),
  ],
  [
    'an archived chat',
    (http) => toggleConversationArchive(http, CHATS.withWu, true),
    ({ chat_conversation_participants }) =>
      chat_conversation_participants.where({ participant_id: 'lin', is_archived: 1 }).length,
  ],
  [
    'a chat message',
    (http, { tables }) => {
      // Finds the message by its text, the same text by which the count below recognises it. A
      // second copy would therefore show up as a change of two.
      const findSent = async () => messageRecord(tables, tables.chat_messages.find({ content: '好' })!);
      return sendConversationMessage(http, CHATS.withWu, { content: '好', clientId: 'mine' }, findSent);
    },
    ({ chat_messages }) => chat_messages.where({ content: '好' }).length,
  ],
  [
    'a reply in a thread',
    (http, { tables }) => {
      // Takes the thread's parent from the seeded atrium chat, because a reply needs the id of an
      // existing message.
      const { id } = tables.chat_messages.find({ conversation_id: CHATS.atrium })!;
      const findSent = async () => messageRecord(tables, tables.chat_messages.find({ content: '好' })!);
      return sendThreadReply(http, id, { content: '好', clientId: 'mine' }, findSent);
    },
    ({ chat_messages }) => chat_messages.where({ content: '好' }).length,
  ],
  ...([pinRow, archiveRow, trashRow] as const).map(
    (step, at): [string, (http: HttpClient) => Promise<unknown>, (tables: Tables) => number] => [
      ['a pinned row', 'an archived row', 'a row in the trash'][at]!,
      (http) => step(http, SEEDED_ROWS.tidalZone),
      ({ customRows }) => {
        // The three marks are added up so that one count serves all three steps. On a row without
        // marks, pinning moves the sum from 0 to 1. A step that set one mark and cleared another
        // would leave the sum unchanged and fail.
        const row = customRows.get(SEEDED_ROWS.tidalZone)!;
        return Number(!!row.pinnedAt) + Number(!!row.archivedAt) + Number(!!row.trashedAt);
      },
    ],
  ),
  [
    'a document that is made from a row',
    (http, { tables }) =>
      convertRow(
        http,
        SEEDED_ROWS.tidalZone,
        { parentId: null, deleteRow: false, title: '潮間帶', pages: () => pagesOf(tables) },
        null,
      ),
    (tables) => pagesOf(tables).length,
  ],
  [
    'an import',
    async (http) => {
      // A table with one heading and one row. Checking it already leaves an import record, so the
      // count below skips records whose status is still 'checked' and sees only imports that went
      // further.
      const file = new Blob(['標題\n海\n']);
      const { import_id: id } = await checkImport(http, SEEDED_TABLES.books, null, file);
      return startImport(http, SEEDED_TABLES.books, id, { options: 'ignore', people: [] });
    },
    ({ tableImports }) => tableImports.all().filter(({ status }) => status !== 'checked').length,
  ],
  [
    'a page',
    (http, { tables }) => createPage(http, lookForPage(tables)),
    ({ document_pages }) => document_pages.all().length,
  ],
  [
    'a copied page',
    (http, { tables }) => duplicatePage(http, SEEDED_PAGES.reading, lookForPage(tables)),
    ({ document_pages }) => document_pages.all().length,
  ],
  ...([setLocked, setFavorite, archivePage] as const).map(
    (
      step,
      at,
    ): [string, (http: HttpClient, site: PracticeSite) => Promise<unknown>, (tables: Tables) => number] => {
      // Works out all three states and picks the one at this step's position, so this list must
      // keep the order of the steps: locked, favourite, archived.
      const isOn = ({ document_pages, document_page_favorites }: Tables) => {
        // The page must stay in the table after it is archived, as its row is read again for the
        // count.
        const { settings, archived_at } = document_pages.get(SEEDED_PAGES.notes)!;
        const isFavorite = document_page_favorites.where({ page_id: SEEDED_PAGES.notes }).length > 0;
        // The settings are stored as text and searched as text, so the lock is found only when
        // written without a space after the colon. Absent settings count as unlocked.
        return [settings?.includes('"locked":true') ?? false, isFavorite, !!archived_at][at]!;
      };
      return [
        ['a locked page', 'a favourite page', 'an archived page'][at]!,
        (http, { tables }) => {
          // Lets the request see whether the page has already reached the wanted state, which
          // matters when the response was lost.
          const isWanted = async () => isOn(tables);
          // archivePage takes no true or false, unlike the other two. The comparison does not
          // narrow the type of step, hence the cast.
          return step === archivePage
            ? archivePage(http, SEEDED_PAGES.notes, isWanted)
            : (step as typeof setLocked)(http, SEEDED_PAGES.notes, true, isWanted);
        },
        (tables) => Number(isOn(tables)),
      ];
    },
  ),
  [
    'a member who is removed',
    (http) => removeMember(http, atrium, 'chen', 'lin'),
    ({ projectMembers }) => -projectMembers.where({ projectId: atrium }).length,
  ],
  [
    'an asset that is deleted',
    (http) => deleteAsset(http, 'asset-tea'),
    ({ assets }) => -assets.all().length,
  ],
  [
    'a fact that is forgotten',
    (http, { tables }) => deleteMemoryFact(http, tables.memoryFacts.find({ text: '報價含稅' })!.id),
    ({ memoryFacts }) => -memoryFacts.where({ text: '報價含稅' }).length,
  ],
  ['a text that is read aloud', (http) => speakText(http, '早安', VOICE), paid],
  [
    'generated pictures',
    (http) => {
      // Asks for a single picture. The case counts point charges, not pictures, so what it proves
      // is that the person pays once.
      const body = {
        prompt: '海',
        style_prompt: '',
        model: 'practice-draw',
        aspect_ratio: '1:1',
        quality: '1K',
        openai_quality: 'low',
        output_format: 'jpeg',
        background: 'auto',
        style_images: [],
        subject_images: [],
        count: 1,
      };
      return call(http, makeImagesEndpoint, { body });
    },
    paid,
  ],
  [
    'a filled picture',
    (http) => smartFill(http, { image: IMAGE, mask: IMAGE }),
    ({ assets }) => assets.all().length,
  ],
  [
    'a clip',
    (http) =>
      call(http, clipEndpoints.start, {
        body: {
          mode: 'text-to-video',
          model: 'practice-film',
          prompt: '海',
          aspect_ratio: '16:9',
          duration: '5',
          resolution: '720p',
          images: [],
          last_frame_image: null,
        },
      }),
    ({ clipJobs }) => clipJobs.all().length,
  ],
])('%s happens once, whether the response is lost or the site is busy', async (_, press, count) => {
  // Reading requests pass undisturbed, and so does a path that ends in /check. Otherwise the
  // single disturbance could be spent on a preparing request, and the one that matters would never
  // meet it.
  const picks = (method: string, path: string) => method !== 'GET' && !path.endsWith('/check');
  for (const trouble of [{ loseResponse: true }, { answer: { status: 503 } }]) {
    // A new site for each trouble, since the first round changes the data: an asset deleted there
    // could not be deleted again in the second.
    const { site, http } = await openSite({ seeds: SEEDS });
    // The fact is needed by the case that forgets one. It is added before the disturbance is set,
    // or this request would use it up.
    await addMemoryFact(http, '報價含稅');
    // Cases that remove something count in negative numbers, so that success is always a change of
    // plus one: three members give -3, two give -2, and -2 - (-3) is 1.
    const before = count(site.tables);
    // Only one request is disturbed, so a second attempt gets through and would do the work again
    // if the site did not recognise it or the client did not look first.
    site.disturb({ ...trouble, picks, times: 1 });
    // Becomes true when the work may have been done, another truthy value when it failed for
    // certain, and a falsy one when it succeeded.
    const failure = await press(http, site).then(
      (outcome) => {
        // Some requests resolve with a refusal instead of throwing, so both ways are brought to
        // the same values. An outcome of null or undefined counts as success.
        const refused = outcome as { ok?: boolean; unsure?: boolean } | null | undefined;
        return refused?.unsure ?? (refused?.ok === false && 'refused');
      },
      (error: unknown) => (mayHaveBeenDone(error) ? true : (error as Error)),
    );
    // Only the 503 trouble has an answer. There the client knows that nothing happened; after a
    // lost response it cannot know.
    const isKnown = 'answer' in trouble;
    // A site that was busy has done nothing, so nobody is told that it may have.
    if (isKnown) expect(failure).not.toBe(true);
    // A lost response must leave a change of exactly 1, whatever the client reported. After a 503
    // either the client tried again and the change is 1, or it reported a failure and the change
    // is 0.
    expect(count(site.tables) - before).toBe(isKnown && failure ? 0 : 1);
  }
});

/**
 * Counts charges for the cases whose cost matters. As a function declaration it is available to
 * the table above.
 */
function paid({ pointCharges }: Tables): number {
  return pointCharges.all().length;
}
/**
 * Read only when a press runs, by which time the whole module has loaded, so it may stand below
 * the table. The same holds for SEEDS.
 */
const VOICE = { source: 'practice-bell', voice: 'bright' };
/**
 * Taken from openSite's own parameter, so a seed name that it does not accept fails type checking.
 */
type Seeds = NonNullable<Parameters<typeof openSite>[0]>['seeds'];
const SEEDS: Seeds = [
  'aiAgent',
  'conversation',
  'customData',
  'document',
  'mediaEditor',
  'projects',
  'speech',
  'credentials',
];
