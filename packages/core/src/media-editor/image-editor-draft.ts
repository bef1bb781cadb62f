import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';
import type { LocalMemory } from '../platform/platform-interfaces';

/** The key in local storage for the picture that is being edited, until it is saved. */
export const IMAGE_EDITOR_DRAFT_KEY = 'image-editor-draft';

/** Removes the draft, so that the next person on this device does not see it. */
export const clearImageEditorDraft = (memory: Pick<LocalMemory, 'forget'>) =>
  memory.forget(IMAGE_EDITOR_DRAFT_KEY);

/**
 * Whether the draft has changes that are not saved at the site. The shell uses this, so it must not load the image
 * editor.
 */
export function holdsUnsavedDesign(memory: Pick<LocalMemory, 'read'>): boolean {
  const draft = parsedJson(memory.read(IMAGE_EDITOR_DRAFT_KEY) ?? '');
  return isRecord(draft) && draft.unsaved === true;
}
