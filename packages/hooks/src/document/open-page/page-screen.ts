import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';

export interface PageScreenFacts<Bodies, Key, Drawing> {
  selectedPage: SidebarPageRow | null;
  bodies: Bodies | null;
  editorKey: Key | null;
  /** The number of the editor's current mount, from `createPageOpenGate`. */
  drawing: Drawing | null;
  /** The state from `createPageOpenGate`. Only "not-on-device" matters here. */
  openState: string | null;
  addressNamesNoPage: boolean;
  /** Whether a page is selected whose row has not synced yet. */
  openPageWaits: boolean;
}

export type PageScreen<Bodies, Key, Drawing> =
  | { screen: 'page'; page: SidebarPageRow; bodies: Bodies; editorKey: Key; drawing: Drawing }
  | { screen: 'not-on-device' | 'not-found' | 'waiting' | 'none' };

/** What the main area of the documents shows. */
export function pageScreenOf<Bodies, Key, Drawing>(
  facts: PageScreenFacts<Bodies, Key, Drawing>,
): PageScreen<Bodies, Key, Drawing> {
  const { selectedPage: page, bodies, editorKey, drawing } = facts;
  if (page && bodies !== null && editorKey !== null && drawing !== null)
    return { screen: 'page', page, bodies, editorKey, drawing };
  if (facts.openState === 'not-on-device') return { screen: 'not-on-device' };
  if (facts.addressNamesNoPage) return { screen: 'not-found' };
  return { screen: page || facts.openPageWaits ? 'waiting' : 'none' };
}
