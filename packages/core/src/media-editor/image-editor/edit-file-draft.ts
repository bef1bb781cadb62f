import * as v from 'valibot';
import type { LocalMemory } from '../../platform/platform-interfaces';
import { holdsSameData } from '../../value/holds-same-data';
import { lenientOptional } from '../../http/endpoint';
import { isDeeperThan } from '../../json/is-deeper-than';
import { IMAGE_EDITOR_DRAFT_KEY } from '../image-editor-draft';
import type { EditorData } from './layer';
import { editorDataShape } from './stored-layer';

/** The draft of the image editor on this device. There is only one for all designs. */
export interface EditFileDraft {
  data: EditorData;
  /** Null if the canvas does not belong to a design yet. */
  fileId: string | null;
  savedAt: string;
  /** The current version of the design at the site when the draft was stored. */
  siteVersionId: string | null;
  /** Whether the draft differs from what the site has. */
  unsaved: boolean;
  /** Set while a design is being created from the draft: the designs that were there before. */
  knownFiles?: string[];
}

const text = v.fallback(v.nullable(v.string()), null);

const editFileDraftShape = v.object({
  data: editorDataShape,
  fileId: text,
  savedAt: v.fallback(v.string(), ''),
  siteVersionId: text,
  unsaved: v.fallback(v.boolean(), false),
  knownFiles: lenientOptional(v.array(v.string())),
});

/**
 * - "site": the site's canvas is used.
 * - "unchecked": the site cannot be reached, so the draft is used.
 * - "draft": the draft is used, because it is a newer edit of the site's canvas.
 * - "question": both were changed, so the person must choose.
 */
export type DraftOutcome = 'site' | 'unchecked' | 'draft' | 'question';

/** `site` is null if the site cannot be reached. */
export function draftOrSite(
  draft: EditFileDraft | null,
  fileId: string,
  site: { currentVersionId: string | null } | null,
): DraftOutcome {
  if (draft?.fileId !== fileId) return 'site';
  if (!site) return 'unchecked';
  if (!draft.unsaved) return 'site';
  return isDraftNewerThanSite(draft, { id: fileId, ...site }) ? 'draft' : 'question';
}

export function isDraftNewerThanSite(
  draft: Pick<EditFileDraft, 'fileId' | 'siteVersionId' | 'unsaved'> | null,
  { id, currentVersionId }: { id: string; currentVersionId: string | null },
): boolean {
  return (
    draft !== null &&
    draft.fileId === id &&
    draft.unsaved &&
    // A site that names no version has not said that there is a newer one.
    (currentVersionId === null || draft.siteVersionId === currentVersionId)
  );
}

const DEEPEST_LAYER = 100;

/**
 * Whether two canvases are equal, so that the person need not choose. This happens after a save whose response was
 * lost.
 */
export function hasSameCanvas(one: EditorData, other: EditorData): boolean {
  return !isDeeperThan(DEEPEST_LAYER, one) && holdsSameData(one, other);
}

export function parseEditFileDraft(stored: string | null): EditFileDraft | null {
  if (!stored) return null;
  try {
    return v.parse(editFileDraftShape, JSON.parse(stored));
  } catch (error) {
    console.warn('Failed to load draft from localStorage:', error);
    return null;
  }
}

/** Returns false if the device could not store it, for example because its storage is full. */
export function writeEditFileDraft(memory: Pick<LocalMemory, 'write'>, stored: string): boolean {
  try {
    memory.write(IMAGE_EDITOR_DRAFT_KEY, stored);
    return true;
  } catch (error) {
    console.warn('Failed to save draft to localStorage:', error);
    return false;
  }
}
