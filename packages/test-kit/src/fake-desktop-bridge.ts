import type { ClientPlatform } from '../../../src/shared/client-platform';
import type { VelmoraDesktop } from '../../../src/shared/velmora-desktop';

type Group = keyof VelmoraDesktop;

/** The members of a group with which the page listens for events. */
type EventMember<G extends Group> = Extract<keyof VelmoraDesktop[G], `on${string}`>;

type CallMember<G extends Group> = Exclude<keyof VelmoraDesktop[G], `on${string}`>;

type ToldValue<Member> = Member extends (listener: (...told: infer Told) => void) => unknown ? Told : never;

type ArgumentsOf<Member> = Member extends (...given: infer Given) => unknown ? Given : never;

type Answers = { [G in Group]?: Partial<VelmoraDesktop[G]> };

export interface FakeDesktopBridge {
  /** The object that the page uses as `velmoraDesktop`. */
  readonly desktop: VelmoraDesktop;
  /** Sends the page an event, as the main process does. */
  tell<G extends Group, M extends EventMember<G>>(
    group: G,
    member: M,
    ...told: ToldValue<VelmoraDesktop[G][M]>
  ): void;
  /** How many listeners the page has for this event. */
  listeners<G extends Group>(group: G, member: EventMember<G>): number;
  /** The arguments of each call, oldest first. */
  calls<G extends Group, M extends CallMember<G>>(group: G, member: M): ArgumentsOf<VelmoraDesktop[G][M]>[];
}

/** The answers of a computer on which nothing happens by itself and nobody is signed in. */
const QUIET_ANSWERS: Answers = {
  tokenVault: { read: async () => null },
  updates: { readyUpdate: async () => null },
  windowControls: { isMaximized: async () => false },
  programWindows: { isLastUsed: async () => true, isAlerting: async () => true },
  computer: {
    siteAheadMs: async () => 0,
    describe: async () => ({
      key: 'quiet-computer',
      name: '這台電腦',
      kinds: [],
      abilities: [],
      browserKinds: [],
    }),
  },
  folderPicking: { distributions: async () => [] },
  folderRunner: { carryOut: async () => ({ outcome: 'refused', reason: 'kind_not_carried' }) },
  browserRunner: { carryOut: async () => ({ outcome: 'refused', reason: 'kind_not_carried' }) },
  builtInBrowser: {
    available: async () => 'no_chrome',
    conversations: async () => [],
    state: async (conversationId) => ({ conversationId, tabs: [], activeTabId: null }),
  },
};

/**
 * The main process as a page sees it. Each call is recorded, and returns its answer from `answers`, if there is one.
 */
export function createFakeDesktopBridge(
  platform: ClientPlatform = 'windows',
  answers: Answers = {},
): FakeDesktopBridge {
  const listening = new Map<string, Set<(...told: unknown[]) => void>>();
  const called = new Map<string, unknown[][]>();
  const groups = new Map<string, object>([['client', { platform }]]);

  const memberOf = (group: string, member: string): unknown => {
    const name = `${group}.${member}`;
    if (member.startsWith('on')) {
      return (listener: (...told: unknown[]) => void) => {
        const listeners = listening.get(name) ?? new Set();
        listening.set(name, listeners.add(listener));
        return () => void listeners.delete(listener);
      };
    }
    const answerOf = (from: Answers) =>
      (from as Record<string, Record<string, (...given: unknown[]) => unknown> | undefined>)[group]?.[member];
    const answer = answerOf(answers) ?? answerOf(QUIET_ANSWERS);
    return async (...given: unknown[]) => {
      called.set(name, [...(called.get(name) ?? []), given]);
      return answer?.(...given);
    };
  };

  // Made on first use and then kept: the page may compare a group, or a member, with an earlier one.
  const groupOf = (group: string): object => {
    const members = new Map<string, unknown>();
    return new Proxy(
      {},
      {
        get(_, member) {
          if (typeof member !== 'string') return undefined;
          if (!members.has(member)) members.set(member, memberOf(group, member));
          return members.get(member);
        },
      },
    );
  };

  return {
    desktop: new Proxy({} as VelmoraDesktop, {
      get(_, group) {
        if (typeof group !== 'string') return undefined;
        if (!groups.has(group)) groups.set(group, groupOf(group));
        return groups.get(group);
      },
    }),
    tell(group, member, ...told) {
      for (const listener of [...(listening.get(`${group}.${String(member)}`) ?? [])]) listener(...told);
    },
    listeners: (group, member) => listening.get(`${group}.${String(member)}`)?.size ?? 0,
    calls: (group, member) => (called.get(`${group}.${String(member)}`) ?? []) as never,
  };
}
