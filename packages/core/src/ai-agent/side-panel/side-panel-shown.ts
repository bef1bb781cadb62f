/** Devices already store the choice under this key, which is from when the panel was called Task Panel. */
export const SIDE_PANEL_VISIBLE_KEY = 'ai:taskPanelVisible';

/** On a window of at least this width the panel stands beside the chat. On a narrower one it covers the chat. */
export const WIDE_QUERY = '(min-width: 1024px)';

export function sidePanelShown(choice: {
  beside: boolean;
  remembered: boolean;
  narrowOpen: boolean;
}): boolean {
  return choice.beside ? choice.remembered : choice.narrowOpen;
}
