/** Cancels the downloads that the agent starts. Every other download is left to Chrome. */
export interface AgentDownloads {
  begin(): AgentAct;
  /** A page opened another one. Each act that ran on the first acts on the second too. */
  opened(openerKey: string, pageKey: string): void;
  /** A download began. Without a page key it may come from any page, so every running act counts. */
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

  return {
    begin() {
      const act = { pages: new Set<string>(), cancelledOne: false };
      running.add(act);
      return {
        actIn: (pageKey) => void act.pages.add(pageKey),
        isIn: (pageKey) => act.pages.has(pageKey),
        end() {
          running.delete(act);
          return act.cancelledOne;
        },
      };
    },
    opened(openerKey, pageKey) {
      for (const { pages } of running) if (pages.has(openerKey)) pages.add(pageKey);
    },
    began(pageKey, cancel) {
      const acts = [...running].filter(({ pages }) =>
        pageKey === null ? pages.size > 0 : pages.has(pageKey),
      );
      if (acts.length === 0) return;
      cancel();
      for (const act of acts) act.cancelledOne = true;
    },
  };
}
