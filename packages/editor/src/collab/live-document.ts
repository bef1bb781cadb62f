import { Extension } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { bytesToBase64 } from '@velmora/core/text/base64';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { isRemote } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { applyLog, applyUpdate, bodyIsEmpty, countBeginnings, hasGap } from './body-document';
import { bodyOfLog } from './body-of-log';
import { createCompositionGuard } from './composition-guard';
import { type CopiedLetters, followCopiedLetters } from './copied-lines/copied-letters';
import { correctSimultaneousChanges } from './copied-lines/correct-simultaneous-changes';
import { followEditorSteps } from './copied-lines/editor-steps';
import { holdsRewrite, noteRewrite, savedCopyNote, watchForLateRewrites } from './rewrites';
import { replaceWithOutsideBody, type OutsideBodyOptions, seedBody, seedOf, showBody } from './seed-body';
import { watchForUndrawable } from './undrawable-body';
import { keepUnknownParts } from './unknown-parts';
import { startYjsSync, type YjsSync, type YjsSyncOptions } from './yjs-sync';

/** The functions for a body's Yjs document that a host needs, so that it does not have to import the libraries. */
export interface LiveDocument {
  doc: Y.Doc;
  startSync<Loaded>(options: Omit<YjsSyncOptions<Loaded>, 'doc' | 'whenReady'>): YjsSync;
  isEmpty(): boolean;
  hasGap(): boolean;
  /** Whether windows have started this body more than once, with different content. */
  wasBegunTwice(): boolean;
  /**
   * Calls the listener when the body has parts that no editor can draw, and when it no longer has any. Returns the
   * function that unsubscribes it.
   */
  onUndrawable(listener: (isUndrawable: boolean) => void): () => void;
  applyLog(payloads: readonly string[]): void;
  /** Applies updates that this window made earlier. Those that the document does not have yet are sent again. */
  applyOwn(payloads: readonly string[]): void;
  /**
   * Fills an empty body from its Cached Copy. Before this or any other function that reads or writes a whole body is
   * called, an editor must have been created for the document. `rewrittenAt` is only given for a body that was written
   * outside the editor, and tells when it was read.
   */
  seed(body: BodyDoc, rewrittenAt?: string): void;
  /** Fills an empty body only in this window. Nothing is sent. */
  show(body: BodyDoc): void;
  /** Returns the update with which `seed` would fill an empty body, as base64. */
  seedPayloadOf(body: BodyDoc): string;
  /** Replaces everything with a body that was written outside the editor or restored from the history. */
  replaceBody(body: BodyDoc, how: OutsideBodyOptions): void;
  /** Whether any window has already added this body that was written outside the editor, but saved no copy since. */
  holdsRewrite(body: BodyDoc): boolean;
  /** Must be called if a body from outside is the same as the current one, so that nothing has to be added. */
  noteRewrite(body: BodyDoc, readAt: string): void;
  /** The update to be sent after a Cached Copy was saved, as base64. Null if none is needed. */
  savedCopyNote(): string | null;
  /** Returns the body that results from all updates of a history. Null if no editor could draw it. */
  bodyOf(payloads: readonly string[]): BodyDoc | null;
  /**
   * For a closed body whose last updates have reached the site late. Returns the update that corrects conflicts with
   * the changes of others, or null if there are none. `payloads` is the whole history.
   */
  correctAfterClose(payloads: readonly string[]): string | null;
}

const EARLIER_OPENING = 'earlier-opening';
const LATE_REWRITE = 'late-rewrite';

export function createLiveDocument(doc: Y.Doc): {
  document: LiveDocument;
  extension: Extension;
  letters: CopiedLetters;
} {
  const guard = createCompositionGuard(doc);
  const undrawable = watchForUndrawable(doc);
  let editorSchema: Schema | null = null;
  watchForLateRewrites(doc, LATE_REWRITE);
  const editorSteps = followEditorSteps();
  const letters = followCopiedLetters(doc);
  const listenAgain = correctSimultaneousChanges(doc, {
    letters,
    schema,
    earlierOrigin: EARLIER_OPENING,
    takeSteps: editorSteps.take,
  });

  function schema(): Schema {
    if (!editorSchema) throw new Error('No editor has been created for this body yet.');
    return editorSchema;
  }

  function whenReady(apply: () => void): void {
    guard.whenNotComposing(() => {
      reportMovedCaret();
      apply();
    });
  }

  return {
    letters,
    extension: Extension.create({
      name: 'liveDocument',
      addExtensions: () => [
        guard.extension,
        undrawable.extension,
        editorSteps.extension,
        ...keepUnknownParts(doc),
      ],
      onBeforeCreate() {
        editorSchema = this.editor.schema;
      },
    }),
    document: {
      doc,
      startSync: (options) => startYjsSync({ ...options, doc, whenReady }),
      isEmpty: () => bodyIsEmpty(doc),
      hasGap: () => hasGap(doc),
      wasBegunTwice: () => countBeginnings(doc) > 1,
      onUndrawable: undrawable.onChange,
      applyLog: (payloads) => guard.whenNotComposing(() => applyLog(doc, payloads)),
      applyOwn: (payloads) => payloads.forEach((payload) => applyUpdate(doc, payload, EARLIER_OPENING)),
      seed: (body, rewrittenAt) => seedBody(doc, schema(), body, rewrittenAt),
      show: (body) => showBody(doc, schema(), body),
      replaceBody: (body, how) => replaceWithOutsideBody(doc, schema(), body, how),
      holdsRewrite: (body) => holdsRewrite(doc, seedOf(schema(), body).hash),
      noteRewrite: (body, readAt) => noteRewrite(doc, { readAt, hash: seedOf(schema(), body).hash }),
      savedCopyNote: () => savedCopyNote(doc),
      bodyOf: (payloads) => bodyOfLog(payloads, schema()),
      correctAfterClose(payloads) {
        const updates: Uint8Array[] = [];
        listenAgain();
        doc.on('update', (update: Uint8Array, origin: unknown) => {
          if (!isRemote(origin)) updates.push(update);
        });
        applyLog(doc, payloads);
        doc.destroy();
        return updates.length > 0 ? bytesToBase64(Y.mergeUpdates(updates)) : null;
      },
      seedPayloadOf: (body) => bytesToBase64(seedOf(schema(), body).update),
    },
  };
}

/**
 * The browser reports a moved caret a moment later. If a change from another window came in between, the editor would
 * restore its old selection, and the next keystroke would replace the selected text.
 */
function reportMovedCaret(): void {
  document.dispatchEvent(new Event('selectionchange'));
}
