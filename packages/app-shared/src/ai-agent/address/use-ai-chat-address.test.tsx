/*
 * Runs `useAiChatAddress` in two small chat apps that keep their own draft and conversation
 * addresses. A pick changes the chat store and the hook writes the address; a router move changes
 * the address and the hook opens the conversation. The tests compare the address with one line of
 * text that the app renders about its chat.
 */
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { AiChatContext } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { AiAgentChatStartupContext } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import type { AiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { conversationOnScreen } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { aiConversationRow } from '@velmora/test-kit/ai-agent/ai-rows';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { useStore } from 'zustand';
import { ChatAppStart } from '../../conversation/start/chat-app-start';
import { useAddressWriter } from '../../address/use-address-writer';
import { AiNotifications } from '../ai-notifications';
import { AiChatProvider } from '../start/ai-chat-provider';
import { createPageAiAgentChatStartup } from '../start/page-ai-agent-chat-startup';
import { usePageAiChat } from '../start/use-page-ai-chat';
import { useAiChatAddress } from './use-ai-chat-address';

/** A minimal app that shows the AI chat: "/{name}" is its draft and "/{name}/{id}" a conversation. */
function chatAppNamed(name: AiChatAppName) {
  // This is made once for each app, outside its components, so leaving the app and opening it
  // again uses the same function.
  const startupOf = oncePerPage((page) => createPageAiAgentChatStartup({ page }));
  const app: AiChatApp = {
    offeredAgentsOf: (agents) => [...agents],
    addressing: {
      // "/ai-agent/A" splits into "", "ai-agent" and "A", so index 2 is the conversation.
      // "/ai-agent" has no index 2 and gives null, which is the draft.
      openAt: (path) => ({ kind: 'page', conversationId: path.split('/')[2] ?? null, showsChat: true }),
      useGo() {
        const writer = useAddressWriter();
        // A move is pushed unless the caller asks to replace, so a picked conversation gets its
        // own step in the history.
        return (id, { replace = false } = {}) =>
          writer.write(id ? `/${name}/${id}` : `/${name}`, { replace });
      },
    },
  };

  function Frame() {
    const { stores, entry } = usePageAiChat({ app: name });
    useAiChatAddress(stores, entry, app.addressing.useGo());
    const chat = useStore(stores.chat);
    const conversations = useStore(stores.list, (list) => list.conversations);
    // The text joins the app, the result of the entry lookup and the open conversation, as in
    // "ai-agent missing: B". While no conversation is on screen, it names the one that is awaited.
    return (
      <AiChatContext value={stores}>
        <p data-testid="chat">{`${name} ${entry}: ${conversationOnScreen(chat) ?? `waits for ${chat.awaitingConnection}`}`}</p>
        {conversations.map((row) => (
          <button key={row.id} onClick={() => void chat.selectConversation(row)}>{`open ${row.id}`}</button>
        ))}
        <button onClick={() => void chat.toggleArchive()}>archive</button>
        <AiNotifications entry={entry} />
      </AiChatContext>
    );
  }

  return function App() {
    const startup = startupOf(usePageServices());
    return (
      <AiAgentChatStartupContext value={startup}>
        <ChatAppStart
          {...startup}
          readConfig={() => startup.loadConfig({})}
          readFailedLog=""
          connectFailedLog=""
        >
          {(config, store) => (
            <AiChatProvider app={app} config={config} localChatStore={store}>
              <Frame />
            </AiChatProvider>
          )}
        </ChatAppStart>
      </AiAgentChatStartupContext>
    );
  };
}

/**
 * Only A and B exist in the data, so an address such as "/ai-agent/gone" names a conversation that
 * cannot be found.
 */
async function openAt(at: string, prepare?: OpenAppOptions['prepare']) {
  const opened = await openApp({
    app: chatAppNamed('ai-agent'),
    apps: { coding: chatAppNamed('coding') },
    at,
    prepare,
    data: { ai_conversations: [aiConversationRow('A'), aiConversationRow('B')] },
  });
  const now = () => [
    opened.router.state.location.pathname,
    document.querySelector('[data-testid=chat]')?.textContent,
  ];
  return {
    ...opened,
    // Address and text are read in the same poll, so both have to be right at the same moment.
    shows: (path: string, chat: string) => expect.poll(now).toEqual([path, chat]),
    press: (name: string) => opened.screen.getByRole('button', { name, exact: true }).click(),
  };
}

test('picking a conversation writes one address, Back and Forward open theirs, and archiving leads to the draft', async () => {
  const { shows, press, router } = await openAt('/ai-agent');
  await press('open A');
  await shows('/ai-agent/A', 'ai-agent draft: A');
  await press('open B');
  await shows('/ai-agent/B', 'ai-agent draft: B');
  await router.navigate(-1);
  await shows('/ai-agent/A', 'ai-agent draft: A');
  await router.navigate(-1);
  await shows('/ai-agent', 'ai-agent draft: __draft__');
  // The history holds the draft, A and B. Two steps forward reach B only if going back wrote no
  // address of its own, because a push would have dropped the forward entries.
  await router.navigate(2);
  await shows('/ai-agent/B', 'ai-agent draft: B');
  await press('archive');
  await shows('/ai-agent', 'ai-agent draft: __draft__');
});

test('Back works even before the picked conversation is rendered', async () => {
  const { shows, press, router } = await openAt('/ai-agent');
  await press('open A');
  await shows('/ai-agent/A', 'ai-agent draft: A');
  // The subscriber runs as soon as the router has moved to B, which is before React has rendered
  // that address.
  const stop = router.subscribe(({ location }) => {
    if (location.pathname !== '/ai-agent/B') return;
    // The router may report B again while the step back is under way, so the listener ends first
    // and goes back only once.
    stop();
    void router.navigate(-1);
  });
  await press('open B');
  // A was also shown before the pick, so without waiting for the POP the last check could pass too
  // early.
  await expect.poll(() => router.state.historyAction).toBe('POP');
  await shows('/ai-agent/A', 'ai-agent draft: A');
});

test('the address of a conversation that does not exist is replaced, when the app opens and later', async () => {
  const { shows, router } = await openAt('/ai-agent/gone');
  await shows('/ai-agent', 'ai-agent missing: __draft__');
  // The missing address is replaced instead of pushed, so Back does not lead to it again.
  expect(router.state.historyAction).toBe('REPLACE');
  await router.navigate('/ai-agent/A');
  // The word "missing" stays, because `entry` tells how the first lookup ended. Only the part
  // after the colon follows the later moves.
  await shows('/ai-agent/A', 'ai-agent missing: A');
  await router.navigate('/ai-agent/gone');
  await shows('/ai-agent', 'ai-agent missing: __draft__');
});

test.each(['a link', 'a pick'])('%s while the app opens is kept once it has opened', async (move) => {
  let held!: { arrived(): Promise<unknown>; release(): Promise<unknown> };
  const { shows, press, router } = await openAt('/ai-agent/gone', async (site) => {
    // Holding the read request keeps the app in its first lookup, while `entry` is still null.
    held = await site.hold(aiConversationEndpoints.read);
  });
  await held.arrived();
  // The link changes only the address and the pick changes only the chat store, so each case tests
  // one direction. When the lookup of "gone" then ends as missing, it must not lead away from B.
  await (move === 'a link' ? router.navigate('/ai-agent/B') : press('open B'));
  await held.release();
  await shows('/ai-agent/B', 'ai-agent missing: B');
});

test('offline, the address keeps naming the conversation until the site says that it does not exist', async () => {
  const { shows, press, router } = await openAt('/ai-agent');
  await press('open A');
  await shows('/ai-agent/A', 'ai-agent draft: A');
  setOnline(false);
  await router.navigate('/ai-agent/far');
  // Without a connection nobody can tell whether "far" exists, so the chat waits for it and the
  // address stays. After the reconnect the lookup finds nothing, and the draft replaces it.
  await shows('/ai-agent/far', 'ai-agent draft: waits for far');
  setOnline(true);
  await shows('/ai-agent', 'ai-agent draft: __draft__');
});

test('each app has its own chat, which is unchanged when the person returns, and is then marked as read', async () => {
  const { shows, router, site } = await openAt('/ai-agent/A');
  // Counts the requests to mark a conversation as read that the site has received so far.
  const marks = async () => (await site.askedFor(aiConversationEndpoints.markRead)).length;
  await shows('/ai-agent/A', 'ai-agent opened: A');
  await router.navigate('/coding');
  await shows('/coding', 'coding draft: __draft__');
  await router.navigate(-1);
  await shows('/ai-agent/A', 'ai-agent opened: A');
  // Two requests have arrived once the person is back in the app. The `visibilitychange` event,
  // sent by hand, has to add the third.
  await expect.poll(marks).toBe(2);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(marks).toBe(3);
});
