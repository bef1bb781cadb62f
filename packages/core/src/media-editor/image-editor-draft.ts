import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';
import type { LocalMemory } from '../platform/platform-interfaces';

/** Where the picture that somebody is editing is kept until it is saved. */
export const IMAGE_EDITOR_DRAFT_KEY = 'image-editor-draft';

/** The next person must not find it in their editor. */
export const clearImageEditorDraft = (memory: Pick<LocalMemory, 'forget'>) =>
  memory.forget(IMAGE_EDITOR_DRAFT_KEY);

/** Whether it holds work that the site lacks. Reads no more of it than that, so the shell need not load the editor. */
export function holdsUnsavedDesign(memory: Pick<LocalMemory, 'read'>): boolean {
  const draft = parsedJson(memory.read(IMAGE_EDITOR_DRAFT_KEY) ?? '');
  return isRecord(draft) && draft.unsaved === true;
}
