export type PageOpenState = 'waiting' | 'open' | 'open-offline' | 'not-on-device';

export interface DrawnPage {
  pageId: string;
  state: 'open' | 'open-offline';
  bodyLoaded: boolean;
}

export interface PageOpenFacts {
  pageId: string | null;
  online: boolean;
  /** Whether the device has been offline for so long that the open page takes no more edits. */
  isCutOff: boolean;
  /** Whether the live connection has been established or has failed. */
  socketSettled: boolean;
  drawn: DrawnPage | null;
  /** Whether this device has a copy of the page's body. Only checked while offline. */
  held: { pageId: string; isHeld: boolean } | null;
}

export function pageOpenState(facts: PageOpenFacts): PageOpenState {
  const { pageId, online, isCutOff, socketSettled, drawn, held } = facts;
  if (pageId === null) return 'waiting';
  const own = drawn?.pageId === pageId ? drawn : null;
  if (online) return own?.state === 'open' || socketSettled ? 'open' : 'waiting';
  // An open page keeps its editor when the connection is lost.
  if (own?.state === 'open' && (own.bodyLoaded || !isCutOff)) return 'open';
  if (held?.pageId === pageId) return held.isHeld ? 'open-offline' : 'not-on-device';
  return own?.state ?? 'waiting';
}
