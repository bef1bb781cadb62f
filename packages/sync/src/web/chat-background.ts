import type { ChatConfig, ChatInit, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { LocalStorageFailed, type LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import { loadChatConfigForApp } from './load-chat-config-for-app';

export type PageSync = Pick<DocumentStoreOverWorkspace, 'connect'>;

/** The page sync of a client that offers no pages. */
export const NO_PAGE_SYNC: PageSync = { connect: async () => {} };

type Later<Value> = Value | Promise<Value>;

export interface ChatBackgroundParts {
  signIn: Pick<TokenSource, 'start' | 'signOutHasBegun'>;
  /** Like `registerPushNow`, does nothing where the client has no web push. */
  keepPushOnEachSignIn(): Later<void>;
  registerPushNow(): Later<void>;
  loadConfig(init: ChatInit): Promise<ChatConfig>;
  localChatStore(): Later<LocalChatReader>;
  documentStore(): Later<PageSync>;
  workspaceStore(): Later<LocalWorkspaceStore>;
  /** Settles once new messages are watched. */
  startAlerts(config: ChatConfig): Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

/** The person's Agents as the site last named them. */
export interface KnownAgents {
  agents: readonly OfferedAgent[];
  /** In milliseconds, as `Date.now()` has it. */
  readAt: number;
}

export interface ChatBackground {
  /** Starts once for all callers. Resolves to null when the start did not succeed, and the next call tries again. */
  start(): Promise<ChatConfig | null>;
  /** Connects and then starts the alerts, each once. Never fails. */
  ensureReady(config: ChatConfig): Promise<void>;
  /** Asks for the config before a chat app is drawn. The start then takes that answer. */
  readConfigAhead(): void;
  connect(): Promise<void>;
  ensureDocumentSync(config: ChatConfig): Promise<void>;
  loadConfig(init?: ChatInit): Promise<ChatConfig>;
  /** The config that an app holds was read when the page started, which may be days ago. */
  knownAgents(): KnownAgents;
  registerPushNow(): Promise<void>;
  /** The config that a chat app opens with, or none when it must open nothing. */
  loadForApp(init?: ChatInit): Promise<ChatConfig | null>;
  /**
   * The same config as soon as it is read, for an app that draws before the database is open. The database may still
   * hold another person's rows, so await `loadForApp` before reading it.
   */
  loadAheadOfDatabase(init?: ChatInit): Promise<ChatConfig | null>;
}

/**
 * The page's one background start of the chat. It reads the config, opens the local database, connects it
 * once for the chat and the pages together, and starts the alerts. Every step is tried again by the next
 * caller after a failure, and never made a second time after a success.
 */
export function createChatBackground(parts: ChatBackgroundParts): ChatBackground {
  const { signIn, timers = systemTimers } = parts;
  let keepingPush = false;
  let person: string | undefined;
  let knownAgents: KnownAgents = { agents: [], readAt: 0 };
  let configAhead: Promise<ChatConfig> | null = null;
  let tellConfig = (_config: ChatConfig) => {};
  const firstConfig = new Promise<ChatConfig>((resolve) => (tellConfig = resolve));

  const start = keptOnceDone<ChatConfig | null>(
    async () => {
      try {
        await signIn.start();
        if (!keepingPush) {
          await parts.keepPushOnEachSignIn();
          keepingPush = true;
        }
        const ahead = configAhead;
        configAhead = null;
        const config = await (ahead ?? background.loadConfig());
        if (signIn.signOutHasBegun()) return null;
        tellConfig(config);
        await openReads(config);
        if (signIn.signOutHasBegun()) return null;
        void background.ensureReady(config);
        void background.ensureDocumentSync(config);
        return config;
      } catch (error) {
        console.warn('[workspace] chat background start stopped:', error);
        return null;
      }
    },
    (config) => config !== null,
  );

  const connect = keptOnceDone(async () => {
    // The readers name their streams when they are built, so that one connect carries them all.
    const [store] = await Promise.all([
      parts.workspaceStore(),
      parts.localChatStore(),
      parts.documentStore(),
    ]);
    if (person === undefined) await background.loadConfig();
    // The sign-out has emptied the store, and a connect would fill it again.
    if (signIn.signOutHasBegun()) throw new Error('The sign-out has begun.');
    await store.connect(person);
  });

  let alertsFor: ChatConfig;
  const startAlerts = keptOnceDone(() => parts.startAlerts(alertsFor));

  /**
   * The chat reads whatever the database holds, so another person's rows must have gone before. While this computer's
   * storage fails, as when the disk is full, it tries again: whoever waits for the chats has them once there is room.
   */
  const openReads = async (config: ChatConfig, failuresBefore = 0): Promise<void> => {
    const [store, chat] = await Promise.all([parts.workspaceStore(), parts.localChatStore()]);
    try {
      if (config.currentUserId) await store.openFor(config.currentUserId);
      await chat.openLocal();
    } catch (error) {
      if (!(error instanceof LocalStorageFailed)) throw error;
      const failures = failuresBefore + 1;
      await new Promise<void>((resolve) => timers.after(doublingWaitMs(failures), resolve));
      if (!signIn.signOutHasBegun()) await openReads(config, failures);
    }
  };

  const background: ChatBackground = {
    start,
    connect,

    readConfigAhead() {
      configAhead = background.loadConfig();
      // The start tells of a failure.
      configAhead.catch(() => {});
    },

    async ensureReady(config) {
      try {
        person = config.currentUserId;
        await parts.localChatStore();
        if (signIn.signOutHasBegun()) return;
        await connect();
        alertsFor = config;
        await startAlerts();
      } catch (error) {
        console.warn('[workspace] chat background connect stopped:', error);
      }
    },

    async ensureDocumentSync(config) {
      try {
        await parts.documentStore();
        if (signIn.signOutHasBegun()) return;
        person = config.currentUserId;
        await connect();
      } catch (error) {
        console.warn('[workspace] document sync connect stopped:', error);
      }
    },

    async loadConfig(init = {}) {
      const config = await parts.loadConfig(init);
      person = config.currentUserId;
      knownAgents = { agents: config.agents ?? [], readAt: Date.now() };
      return config;
    },

    knownAgents: () => knownAgents,

    async registerPushNow() {
      await parts.registerPushNow();
    },

    async loadAheadOfDatabase(init = {}) {
      const config = await Promise.race([firstConfig, background.loadForApp()]);
      return config && !signIn.signOutHasBegun() ? { ...config, ...init } : null;
    },

    loadForApp: (init = {}) =>
      loadChatConfigForApp(
        {
          start,
          ensureReady: background.ensureReady,
          signOutHasBegun: () => signIn.signOutHasBegun(),
          async loadConfig(given) {
            const config = await background.loadConfig(given);
            if (!signIn.signOutHasBegun()) await openReads(config);
            return config;
          },
        },
        init,
      ),
  };
  return background;
}

/**
 * Joins overlapping calls into one run. Later calls get the same answer, unless the run failed or `isKept` refused the
 * answer.
 */
function keptOnceDone<Answer>(
  run: () => Promise<Answer>,
  isKept: (answer: Answer) => boolean = () => true,
): () => Promise<Answer> {
  let kept: Promise<Answer> | null = null;
  return () => {
    kept ??= run().then(
      (answer) => {
        if (!isKept(answer)) kept = null;
        return answer;
      },
      (error: unknown) => {
        kept = null;
        throw error;
      },
    );
    return kept;
  };
}
