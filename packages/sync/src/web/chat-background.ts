import type { ChatConfig, ChatInit, OfferedAgent } from '@velmora/core/conversation/chat-config';
import { SignInEnded } from '@velmora/core/http/http-client';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { LocalStorageFailed, type LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import { loadChatConfigForApp } from './load-chat-config-for-app';

export type PageSync = Pick<DocumentStoreOverWorkspace, 'connect'>;

/** The document sync of a client without documents. */
export const NO_PAGE_SYNC: PageSync = { connect: async () => {} };

type MaybePromise<Value> = Value | Promise<Value>;

export interface ChatBackgroundParts {
  signIn: Pick<TokenSource, 'start' | 'signOutHasBegun'>;
  /** Like `registerPushNow`, does nothing if the client does not support web push. */
  keepPushOnEachSignIn(): MaybePromise<void>;
  registerPushNow(): MaybePromise<void>;
  loadConfig(init: ChatInit): Promise<ChatConfig>;
  localChatStore(): MaybePromise<LocalChatReader>;
  documentStore(): MaybePromise<PageSync>;
  workspaceStore(): MaybePromise<LocalWorkspaceStore>;
  /** Settles when new messages are being watched. */
  startAlerts(config: ChatConfig): Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

/** The person's Agents, as the site has last listed them. */
export interface KnownAgents {
  agents: readonly OfferedAgent[];
  /** The time of that response in milliseconds, like `Date.now()`. 0 if they come from the copy on the device. */
  readAt: number;
}

export interface ChatBackground {
  /**
   * Starts once for all callers. Resolves to null if it failed or a sign-out has begun. The next call then tries again.
   */
  start(): Promise<ChatConfig | null>;
  /**
   * Starts, and tries again after each failure. Resolves to null only if a sign-out has begun. For the shell: an app that
   * opens must not wait that long.
   */
  startUntilItWorks(): Promise<ChatConfig | null>;
  /** Connects and then starts the alerts, each only once. Never fails. */
  ensureReady(config: ChatConfig): Promise<void>;
  /** Requests the config before a chat app is drawn, so that the start can use it. */
  readConfigAhead(): void;
  connect(): Promise<void>;
  ensureDocumentSync(config: ChatConfig): Promise<void>;
  loadConfig(init?: ChatInit): Promise<ChatConfig>;
  /** Returns newer data than the config of an app, which was read when the page started, perhaps days ago. */
  knownAgents(): KnownAgents;
  registerPushNow(): Promise<void>;
  /** Returns the config of `loadAheadOfDatabase` if it was read before, so that an app can be drawn at once. */
  knownConfig(): ChatConfig | null;
  /** Returns the config for a chat app, or null if the app must not open anything. */
  loadForApp(init?: ChatInit): Promise<ChatConfig | null>;
  /**
   * Returns the same config as soon as it was read, for an app that is drawn before the database is open. The
   * database may still have another person's rows, so `loadForApp` must be awaited before reading it.
   */
  loadAheadOfDatabase(init?: ChatInit): Promise<ChatConfig | null>;
}

/**
 * Starts the chat in the background of the page. It reads the config, opens the local database, connects it once for
 * the chat and the documents together, and starts the alerts. If the start, the connect or the start of the alerts
 * fails, the next caller tries that part again.
 */
export function createChatBackground(parts: ChatBackgroundParts): ChatBackground {
  const { signIn, timers = systemTimers } = parts;
  let keepingPush = false;
  let person: string | undefined;
  let knownAgents: KnownAgents = { agents: [], readAt: 0 };
  let configAhead: Promise<ChatConfig> | null = null;
  let knownConfig: ChatConfig | null = null;
  let resolveFirstConfig = (_config: ChatConfig) => {};
  const firstConfig = new Promise<ChatConfig>((resolve) => (resolveFirstConfig = resolve));

  const start = runOnce<ChatConfig | null>(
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
        knownConfig = config;
        resolveFirstConfig(config);
        await openDatabase(config);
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

  const connect = runOnce(async () => {
    // The readers add their streams when they are created, so that one connect includes all of them.
    const [store] = await Promise.all([
      parts.workspaceStore(),
      parts.localChatStore(),
      parts.documentStore(),
    ]);
    if (person === undefined) await background.loadConfig();
    // The sign-out has cleared the store, and a connect would fill it again.
    if (signIn.signOutHasBegun()) throw new SignInEnded();
    await store.connect(person);
  });

  let alertsFor: ChatConfig;
  const startAlerts = runOnce(() => parts.startAlerts(alertsFor));

  const waitAfter = (failures: number) =>
    new Promise<void>((resolve) => timers.after(doublingWaitMs(failures), resolve));

  /**
   * The chat reads everything in the database, so another person's rows must be deleted first. If this computer's
   * storage fails, for example because the disk is full, this tries again, so that the chats appear when there is
   * space.
   */
  const openDatabase = async (config: ChatConfig, failuresBefore = 0): Promise<void> => {
    const [store, chat] = await Promise.all([parts.workspaceStore(), parts.localChatStore()]);
    try {
      if (config.currentUserId) await store.openFor(config.currentUserId);
      await chat.openLocal();
    } catch (error) {
      if (!(error instanceof LocalStorageFailed)) throw error;
      const failures = failuresBefore + 1;
      await waitAfter(failures);
      if (!signIn.signOutHasBegun()) await openDatabase(config, failures);
    }
  };

  const background: ChatBackground = {
    start,
    connect,

    async startUntilItWorks() {
      for (let failures = 1; !signIn.signOutHasBegun(); failures++) {
        const config = await start();
        if (config) return config;
        await waitAfter(failures);
      }
      return null;
    },

    readConfigAhead() {
      configAhead = background.loadConfig();
      // The error is reported by the start.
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
      knownAgents = { agents: config.agents ?? [], readAt: config.isFromDevice ? 0 : Date.now() };
      return config;
    },

    knownAgents: () => knownAgents,

    async registerPushNow() {
      await parts.registerPushNow();
    },

    knownConfig: () => (signIn.signOutHasBegun() ? null : knownConfig),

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
            if (!signIn.signOutHasBegun()) await openDatabase(config);
            return config;
          },
        },
        init,
      ),
  };
  return background;
}

/**
 * Joins overlapping calls into one run. Later calls get the same result, unless the run failed or `isKept` returned
 * false for it.
 */
function runOnce<Answer>(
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
