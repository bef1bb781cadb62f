import { Extension } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { bytesToBase64 } from '@velmora/core/text/base64';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { isRemote } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { applyLog, applyUpdate, bodyIsEmpty, countBeginnings, hasGap } from './body-document';
import { bodyOfLog } from './body-of-log';
import { createCompositionGuard } from './composition-guard';
import { putRightWhatCrosses } from './copied-lines/put-right';
import { watchForLateRewrites, holdsRewrite, noteRewrite } from './rewrites';
import { landOutsideBody, type LandingOptions, seedBody, seedOf, showBody } from './seed-body';
import { watchForUndrawable } from './undrawable-body';
import { keepUnknownParts } from './unknown-parts';
import { startYjsSync, type YjsSync, type YjsSyncOptions } from './yjs-sync';

/** What a host does to a body's Yjs document, so that it need not import the libraries itself. */
export interface LiveDocument {
  doc: Y.Doc;
  startSync<Loaded>(options: Omit<YjsSyncOptions<Loaded>, 'doc' | 'whenReady'>): YjsSync;
  isEmpty(): boolean;
  hasGap(): boolean;
  /** Whether other windows began this body more than once, as two different seeds do. */
  wasBegunTwice(): boolean;
  /** Tells when the body comes to hold parts that no editor can draw, and when they are gone. */
  onUndrawable(listener: (isUndrawable: boolean) => void): () => void;
  applyLog(payloads: readonly string[]): void;
  /** Applies updates that this window made earlier. Whatever is new in them is sent again. */
  applyOwn(payloads: readonly string[]): void;
  /** These need an editor to have been built over the document, for its schema. */
  seed(body: BodyDoc, writtenAt?: string | null): void;
  /** Fills an empty body in this window alone: nothing of it is sent. */
  show(body: BodyDoc): void;
  seedPayloadOf(body: BodyDoc): string;
  land(body: BodyDoc, how: LandingOptions): void;
  /** Whether some window has put in the body that was written outside the editor at this time. */
  holdsRewrite(writtenAt: string): boolean;
  /** For a rewrite that reads like the body, so that there is nothing to put in. */
  noteRewrite(writtenAt: string): void;
  /** The body that a log adds up to. Null when no editor could draw it. */
  bodyOf(payloads: readonly string[]): BodyDoc | null;
  /**
   * For a closed body whose last updates reached the site late. Given the log, returns the update that puts right what
   * they have crossed. Null when there is none.
   */
  putRightAfterClose(payloads: readonly string[]): string | null;
}

const EARLIER_OPENING = 'earlier-opening';
const LATE_REWRITE = 'late-rewrite';

export function createLiveDocument(doc: Y.Doc): { document: LiveDocument; extension: Extension } {
  const guard = createCompositionGuard(doc);
  const undrawable = watchForUndrawable(doc);
  let learned: Schema | null = null;
  watchForLateRewrites(doc, LATE_REWRITE);
  const followAgain = putRightWhatCrosses(doc, { schema, earlierOrigin: EARLIER_OPENING });

  function schema(): Schema {
    if (!learned) throw new Error('No editor was built over this body yet.');
    return learned;
  }

  function whenReady(apply: () => void): void {
    guard.whenNotComposing(() => {
      tellOfTheCaret();
      apply();
    });
  }

  return {
    extension: Extension.create({
      name: 'liveDocument',
      addExtensions: () => [guard.extension, undrawable.extension, ...keepUnknownParts(doc)],
      onBeforeCreate() {
        learned = this.editor.schema;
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
      seed: (body, writtenAt) => seedBody(doc, schema(), body, writtenAt),
      show: (body) => showBody(doc, schema(), body),
      land: (body, how) => landOutsideBody(doc, schema(), body, how),
      holdsRewrite: (writtenAt) => holdsRewrite(doc, writtenAt),
      noteRewrite: (writtenAt) => noteRewrite(doc, writtenAt),
      bodyOf: (payloads) => bodyOfLog(payloads, schema()),
      putRightAfterClose(payloads) {
        const updates: Uint8Array[] = [];
        followAgain();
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
 * The browser tells of a moved caret a moment after it moved. A change from elsewhere in between would put the editor's old
 * selection back, and the next key would replace whatever was selected.
 */
function tellOfTheCaret(): void {
  document.dispatchEvent(new Event('selectionchange'));
}
