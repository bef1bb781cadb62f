import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { EditorBody } from '@velmora/editor/collab/editor-body';
import type { LiveBodyParts } from '../../live-body/live-body-state';

/** How the load steps reach the editor that the page draws. */
export interface PageBodyAccess extends EditorBody {
  /** Writes a body into the document under the remote origin, so that it is drawn and never sent. */
  showReadOnly(doc: LiveBodyParts['doc'], body: BodyDoc): unknown;
}
