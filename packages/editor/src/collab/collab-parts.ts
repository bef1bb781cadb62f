import type { AnyExtension } from '@tiptap/core';
import { Collaboration, isChangeOrigin } from '@tiptap/extension-collaboration';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { MemberList, PresenceMember } from '@velmora/core/web/collab/member-list';
import * as Y from 'yjs';
import { FollowDragged } from '../content-editor/drag/follow-dragged';
import { BODY_FRAGMENT } from './body-document';
import { CaretOfUndo } from './carets/caret-of-undo';
import { keepCaret } from './carets/keep-caret';
import { type RemoteCarets, startRemoteCarets } from './carets/remote-carets';
import { createWriterCaret, type WriterCaret } from './carets/writer-caret';
import { EvenMergedTables } from './even-merged-tables';
import { KeepOutOfHistory } from './keep-out-of-history';
import { createLiveDocument, type LiveDocument } from './live-document';
import { MenuUndo } from './menu-undo';
import { ReplacementStep } from './replacement-step';

/** Makes the undo of a new block keep the block if somebody else has written in it. */
const EVERY_NODE = Object.assign(new Set<string>(), { has: () => true });

export interface CollabOptions {
  /** If null, no carets of other people are shown. */
  person: PresenceMember | null;
  /** Null if the body does not exist on the site yet. The channel is then set later, through `carets`. */
  channel: PresenceChannel | null;
  presence(): MemberList | null;
  mayEdit(): boolean;
  /** Additional node types of the host, such as the page link. */
  nodes?: readonly AnyExtension[];
}

export interface CollabParts {
  doc: Y.Doc;
  document: LiveDocument;
  carets: RemoteCarets | null;
  writerCaret: WriterCaret;
  /** Whether a transaction comes from the shared document and not from the person. */
  isChangeOrigin: typeof isChangeOrigin;
  /** For the content editor's `extraExtensions`. */
  extensions: AnyExtension[];
}

export function createCollabParts({
  person,
  channel,
  presence,
  mayEdit,
  nodes = [],
}: CollabOptions): CollabParts {
  // The text of deleted lines is kept, because letters may still arrive for them.
  const doc = new Y.Doc({ gc: false });
  const { document, extension, letters } = createLiveDocument(doc);
  const writerCaret = createWriterCaret();
  const carets = person && startRemoteCarets({ doc, channel, person, presence, mayEdit: mayEdit() });

  return {
    doc,
    document,
    carets,
    writerCaret,
    isChangeOrigin,
    extensions: [
      ...nodes,
      Collaboration.configure({
        document: doc,
        field: BODY_FRAGMENT,
        yUndoOptions: { protectedNodes: EVERY_NODE },
      }),
      extension,
      EvenMergedTables,
      KeepOutOfHistory,
      MenuUndo,
      ReplacementStep,
      CaretOfUndo,
      keepCaret(letters),
      FollowDragged,
      ...(carets?.extensions ?? []),
      writerCaret.extension,
    ],
  };
}
