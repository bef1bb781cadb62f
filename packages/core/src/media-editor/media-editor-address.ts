import {
  DEFAULT_MEDIA_EDITOR_TAB,
  FORMER_TAB_WORDS,
  isMediaEditorTab,
  type MediaEditorTab,
} from './media-editor-tabs';

const MEDIA_EDITOR_PATH = '/media-editor';

export type MediaEditorAddress =
  | { kind: 'tab'; tab: MediaEditorTab }
  /** The address must be replaced by `to`. */
  | { kind: 'redirect'; to: string }
  /** The address does not belong to the media editor. */
  | { kind: 'none' };

export const mediaEditorAddress = (tab: MediaEditorTab): string => `${MEDIA_EDITOR_PATH}/${tab}`;

export function readMediaEditorAddress(pathname: string): MediaEditorAddress {
  const [before, app, word, ...rest] = pathname.split('/');
  if (before !== '' || `/${app}` !== MEDIA_EDITOR_PATH) return { kind: 'none' };

  // A slash at the end gives one empty part.
  const endsHere = rest.length === 0 || (rest.length === 1 && rest[0] === '');
  const former = FORMER_TAB_WORDS.get(word ?? '');
  if (former && endsHere) return redirectTo(former);
  if (word === undefined || !isMediaEditorTab(word) || !endsHere) return redirectTo(DEFAULT_MEDIA_EDITOR_TAB);
  return rest.length === 0 ? { kind: 'tab', tab: word } : redirectTo(word);
}

/** The tab for an address, even if the address will be replaced. */
export function shownTabOf(address: MediaEditorAddress): MediaEditorTab | null {
  if (address.kind === 'redirect') return shownTabOf(readMediaEditorAddress(address.to));
  return address.kind === 'tab' ? address.tab : null;
}

const redirectTo = (tab: MediaEditorTab): MediaEditorAddress => ({
  kind: 'redirect',
  to: mediaEditorAddress(tab),
});
