/** Named after the Task Panel, under which devices first stored this choice. */
export const SIDE_PANEL_VISIBLE_KEY = 'ai:taskPanelVisible';

/** From this width on the panel stands beside the chat. Below it, the panel covers the chat. */
export const WIDE_QUERY = '(min-width: 1024px)';

export function sidePanelShown(choice: {
  beside: boolean;
  remembered: boolean;
  narrowOpen: boolean;
}): boolean {
  return choice.beside ? choice.remembered : choice.narrowOpen;
}
