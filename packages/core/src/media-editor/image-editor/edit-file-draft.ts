import * as v from 'valibot';
import type { LocalMemory } from '../../platform/platform-interfaces';
import { holdsSameData } from '../../value/holds-same-data';
import { orAbsent } from '../../http/endpoint';
import { isDeeperThan } from '../../json/is-deeper-than';
import { IMAGE_EDITOR_DRAFT_KEY } from '../image-editor-draft';
import type { EditorData } from './layer';
import { editorData } from './stored-layer';

/** The canvas of the image editor as this device keeps it. There is one, whatever the design. */
export interface EditFileDraft {
  data: EditorData;
  /** Null for a canvas that belongs to no design yet. */
  fileId: string | null;
  savedAt: string;
  /** The version at which the site opened the design when this was kept. */
  siteVersionId: string | null;
  /** Whether the site would open something else. */
  unsaved: boolean;
  /** Of a design that is being made, so that the next start does not make it a second time. */
  clientKey?: string;
}

const text = v.fallback(v.nullable(v.string()), null);

const editFileDraft = v.object({
  data: editorData,
  fileId: text,
  savedAt: v.fallback(v.string(), ''),
  siteVersionId: text,
  unsaved: v.fallback(v.boolean(), false),
  clientKey: orAbsent(v.string()),
});

/**
 * - "site": the site's canvas stands.
 * - "unchecked": the site is out of reach, and only the draft is known.
 * - "draft": the draft is an edit over what the site has.
 * - "question": both were changed, and only the person can choose.
 */
export type DraftOutcome = 'site' | 'unchecked' | 'draft' | 'question';

/** `site` is null while the site is out of reach. */
export function draftMeetingSite(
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
    draft.siteVersionId !== null &&
    draft.siteVersionId === currentVersionId
  );
}

const DEEPEST_LAYER = 100;

/** Whether nothing is to be chosen between two canvases, such as after a save whose response was lost. */
export function hasSameCanvas(one: EditorData, other: EditorData): boolean {
  return !isDeeperThan(DEEPEST_LAYER, one) && holdsSameData(one, other);
}

export function parseEditFileDraft(stored: string | null): EditFileDraft | null {
  if (!stored) return null;
  try {
    return v.parse(editFileDraft, JSON.parse(stored));
  } catch (error) {
    console.warn('Failed to load draft from localStorage:', error);
    return null;
  }
}

/** Returns whether the device took it: its storage may be full. */
export function writeEditFileDraft(memory: Pick<LocalMemory, 'write'>, stored: string): boolean {
  try {
    memory.write(IMAGE_EDITOR_DRAFT_KEY, stored);
    return true;
  } catch (error) {
    console.warn('Failed to save draft to localStorage:', error);
    return false;
  }
}
