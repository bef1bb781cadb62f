import { type AnyExtension, Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { DecorationSet } from '@tiptap/pm/view';
import { yCursorPlugin } from '@tiptap/y-tiptap';
import type { MemberList } from '@velmora/core/web/collab/member-list';
import { comesFromSharedBody } from '../../content-editor/change-mapping';
import { type AwarenessOptions, type BodyAwareness, startAwareness } from './awareness';
import { type CaretPerson, renderRemoteCaret, renderRemoteSelection } from './caret-drawings';
import { type CaretLines, watchCaretLines } from './caret-labels';

export interface RemoteCarets extends Omit<BodyAwareness, 'awareness'> {
  extensions: AnyExtension[];
}

export interface RemoteCaretsOptions extends Omit<AwarenessOptions, 'memberOf'> {
  presence(): MemberList | null;
}

/** Shows the carets and selections of other people. */
export function startRemoteCarets({ presence, ...options }: RemoteCaretsOptions): RemoteCarets {
  const memberOf = (id: string) =>
    presence()
      ?.members()
      .find((member) => member.id === id) ?? null;
  const { awareness, bindChannel, stop } = startAwareness({ ...options, memberOf });
  if (!awareness) return { extensions: [], bindChannel, stop };

  // Two editors may be created with the same extensions, and either of them may be destroyed first.
  const watchers = new Set<CaretLines>();
  const labelsPlugin = () =>
    new Plugin({
      view({ dom }) {
        const watcher = watchCaretLines(dom);
        watchers.add(watcher);
        return {
          update: watcher.refresh,
          destroy() {
            watcher.stop();
            watchers.delete(watcher);
          },
        };
      },
    });

  const extension = Extension.create({
    name: 'collaborationCaret',
    addProseMirrorPlugins: () => [
      keepingCarets(
        yCursorPlugin(awareness, {
          cursorBuilder: (user) => renderRemoteCaret(user as unknown as CaretPerson),
          selectionBuilder: (user) => renderRemoteSelection(user as unknown as CaretPerson),
        }),
      ),
      labelsPlugin(),
    ],
  });

  return {
    extensions: [extension],
    bindChannel,
    stop() {
      for (const watcher of watchers) watcher.stop();
      watchers.clear();
      stop();
    },
  };
}

/**
 * The library hides all carets for a moment when the person adds or removes a block. An input method that begins to write
 * in such a block counts the characters before it, and those of the carets too, so its first letter would stand twice.
 */
function keepingCarets(carets: Plugin<DecorationSet>): Plugin {
  const field = carets.spec.state!;
  const { apply } = field;
  field.apply = (transaction, shown, ...states) => {
    const next = apply.call(carets, transaction, shown, ...states);
    const isHidden =
      next === DecorationSet.empty && transaction.docChanged && !comesFromSharedBody(transaction);
    return isHidden ? shown.map(transaction.mapping, transaction.doc) : next;
  };
  return carets;
}
