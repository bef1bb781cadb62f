/** Cancels the downloads that begin in a page while the agent acts there. Chrome handles all others as usual. */
export interface AgentDownloads {
  begin(): AgentAct;
  /**
   * Whether a download was saved that began in one of these pages after the agent's act there had ended. Many pages
   * first create the file, so their downloads begin late. Each download counts only once.
   */
  wasSavedIn(pageKeys: readonly string[]): boolean;
  /**
   * Must be called when a page has opened another one. Acts that are running on the first page then count for the
   * second one too.
   */
  opened(openerKey: string, pageKey: string): void;
  /**
   * Must be called when a download begins. Without a page key it may come from any page, so every running act counts.
   */
  began(pageKey: string | null, cancel: () => void): void;
}

/** One running Browser Request. */
export interface AgentAct {
  actIn(pageKey: string): void;
  isIn(pageKey: string): boolean;
  /** Returns whether a download was cancelled while the act ran. May be called again. */
  end(): boolean;
}

export function createAgentDownloads(): AgentDownloads {
  const running = new Set<{ pages: Set<string>; cancelledOne: boolean }>();
  /** The pages in which the agent has acted, the most recent one last. */
  const actedIn = new Set<string>();
  const savedIn = new Set<string>();

  return {
    begin() {
      const act = { pages: new Set<string>(), cancelledOne: false };
      running.add(act);
      return {
        actIn: (pageKey) => void act.pages.add(pageKey),
        isIn: (pageKey) => act.pages.has(pageKey),
        end() {
          if (running.delete(act)) {
            for (const pageKey of act.pages) {
              actedIn.delete(pageKey);
              actedIn.add(pageKey);
            }
          }
          return act.cancelledOne;
        },
      };
    },
    wasSavedIn: (pageKeys) => pageKeys.filter((pageKey) => savedIn.delete(pageKey)).length > 0,
    opened(openerKey, pageKey) {
      if (actedIn.has(openerKey)) actedIn.add(pageKey);
      for (const { pages } of running) if (pages.has(openerKey)) pages.add(pageKey);
    },
    began(pageKey, cancel) {
      const acts = [...running].filter(({ pages }) =>
        pageKey === null ? pages.size > 0 : pages.has(pageKey),
      );
      if (acts.length === 0) {
        const savedFor = pageKey ?? [...actedIn].at(-1);
        if (savedFor !== undefined && actedIn.has(savedFor)) savedIn.add(savedFor);
        return;
      }
      cancel();
      for (const act of acts) act.cancelledOne = true;
    },
  };
}
