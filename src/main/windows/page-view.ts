/** What the View Menu and its keys do with a window's page. */
export interface PageViewActions {
  zoomIn(): void;
  zoomOut(): void;
  resetZoom(): void;
  toggleFullScreen(): void;
}

export type PageViewAction = keyof PageViewActions;
