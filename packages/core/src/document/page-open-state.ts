export type PageOpenState = 'waiting' | 'open' | 'open-offline' | 'not-on-device';

export interface DrawnPage {
  pageId: string;
  state: 'open' | 'open-offline';
  bodyLoaded: boolean;
}

export interface PageOpenFacts {
  pageId: string | null;
  online: boolean;
  /** The workspace socket has opened or failed. */
  socketSettled: boolean;
  drawn: DrawnPage | null;
  /** Whether this device holds the page's body. Only looked up offline. */
  held: { pageId: string; held: boolean } | null;
}

export function pageOpenState({ pageId, online, socketSettled, drawn, held }: PageOpenFacts): PageOpenState {
  if (pageId === null) return 'waiting';
  const own = drawn?.pageId === pageId ? drawn : null;
  if (online) return own?.state === 'open' || socketSettled ? 'open' : 'waiting';
  // A page that is live keeps its editor when the connection drops.
  if (own?.state === 'open' && own.bodyLoaded) return 'open';
  if (held?.pageId === pageId) return held.held ? 'open-offline' : 'not-on-device';
  return own?.state ?? 'waiting';
}
