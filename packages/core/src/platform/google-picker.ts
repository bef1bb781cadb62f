/** The parts of Google's file chooser that are used here. */
export interface GooglePicker {
  DocsView: new (viewId: unknown) => GoogleDocsView;
  PickerBuilder: new () => GooglePickerBuilder;
  ViewId: { DOCS: unknown };
  Feature: { MULTISELECT_ENABLED: unknown };
  Action: { PICKED: unknown };
  /**
   * These strings are the keys of the callback's data: the action is at `data[Response.ACTION]`,
   * and the chosen files are at `data[Response.DOCUMENTS]`.
   */
  Response: { ACTION: string; DOCUMENTS: string };
  Document: { ID: string; NAME: string };
}

export interface GoogleDocsView {
  setIncludeFolders(on: boolean): unknown;
  setSelectFolderEnabled(on: boolean): unknown;
  /**
   * Several ids go into one string, separated by commas.
   */
  setFileIds(ids: string): unknown;
}

export interface GooglePickerBuilder {
  addView(view: GoogleDocsView): unknown;
  enableFeature(feature: unknown): unknown;
  setOAuthToken(token: string): unknown;
  setDeveloperKey(key: string): unknown;
  setAppId(id: string): unknown;
  setOrigin(origin: string): unknown;
  /**
   * Also called for other actions, such as cancelling, so compare with `Action.PICKED` before
   * reading documents.
   */
  setCallback(heard: (data: unknown) => void): unknown;
  build(): { setVisible(on: boolean): unknown };
}
