/** The last part of a tab's address. */
export type MediaEditorTab = 'image' | 'theme' | 'editor' | 'video' | 'asset' | 'collection';

/** The image editor has no number beside its name. */
export type TabCountKey = Exclude<MediaEditorTab, 'editor'>;
