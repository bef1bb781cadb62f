/** The setting 瀏覽方式: how this device draws the cards. */
export interface BrowseMode {
  /** The option 預覽看板內容: a card shows the beginning of its row's body. */
  previewContent: boolean;
  /** The option 自動調整看板高度: a card is as tall as its content. */
  autoHeight: boolean;
}

export const BOARD_BROWSE_MODE_DEFAULT: Readonly<BrowseMode> = Object.freeze({
  previewContent: true,
  autoHeight: false,
});

export const PREVIEW_CONTENT_KEY = 'board:previewContent';
export const AUTO_HEIGHT_KEY = 'board:autoHeight';

export const storedWord = (on: boolean): string => (on ? 'on' : 'off');
export const readStoredWord = (word: string | null): boolean | null =>
  word === 'on' ? true : word === 'off' ? false : null;

/** Earlier builds stored a single choice, under this key. */
export const OLD_CARD_MODE_KEY = 'board:cardMode';

const MODE_OF_OLD_CHOICE: ReadonlyMap<string, BrowseMode> = new Map([
  ['title', { previewContent: false, autoHeight: false }],
  ['content', { previewContent: true, autoHeight: false }],
  ['masonry', { previewContent: true, autoHeight: true }],
]);

/** Null for an unknown choice. */
export const browseModeOfOldChoice = (choice: string): BrowseMode | null =>
  MODE_OF_OLD_CHOICE.get(choice) ?? null;
