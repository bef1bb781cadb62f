import type { LocalMemory } from '../platform/platform-interfaces';

/** Where the picture that somebody is editing is kept until it is saved. */
export const IMAGE_EDITOR_DRAFT_KEY = 'image-editor-draft';

/** The next person must not find it in their editor. */
export const clearImageEditorDraft = (memory: Pick<LocalMemory, 'forget'>) =>
  memory.forget(IMAGE_EDITOR_DRAFT_KEY);
