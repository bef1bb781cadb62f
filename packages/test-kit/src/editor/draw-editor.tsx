import type { Editor } from '@tiptap/core';
import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import type { ContentEditorProps } from '@velmora/app-shared/editor/content-editor-props';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { StrictMode, type ReactNode } from 'react';
import { expect } from 'vitest';
import { render } from 'vitest-browser-react';
import { createTestPlatform } from '../apps/test-platform';
import { handCalls } from '../hand-calls';
import { watchConsoleErrors } from '../watch-console-errors';

// On a busy machine the first load takes longer than a test waits for anything.
await editorLoader.load();

/** No server listens at this address, so the pictures in a test's body fail to load immediately. */
export const EDITOR_SITE = 'http://127.0.0.1:1';

type ByHand<Name extends keyof EditorAdapter> = ReturnType<
  typeof handCalls<Parameters<EditorAdapter[Name]>, Awaited<ReturnType<EditorAdapter[Name]>>>
>;

/** An adapter whose calls wait until the test answers them. */
export function createHandAdapter(): { [Name in keyof EditorAdapter]: ByHand<Name> } {
  return {
    uploadImage: handCalls(),
    uploadFile: handCalls(),
    importImageFromUrl: handCalls(),
    importFileFromUrl: handCalls(),
    fetchBookmarkPreview: handCalls(),
  };
}

/**
 * What an editor needs around it without a site or a shell, in React's strict mode. The links that it opens, and its
 * alerts and yes/no dialogs, are only recorded.
 */
export function createEditorSetting() {
  const { platform, recorded } = createTestPlatform(EDITOR_SITE);
  const opened: string[] = [];
  const whole = { ...platform, linkOpening: { open: async (address: string) => opened.push(address) > 0 } };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <StrictMode>
      <PlatformContext value={whole}>{children}</PlatformContext>
    </StrictMode>
  );
  return { ...recorded, ...watchConsoleErrors(), opened, wrapper };
}

/** Draws a focused, editable content editor. `around` puts it into a pane or a dialog. */
export async function drawEditor(
  props: Partial<ContentEditorProps> = {},
  around = (editor: ReactNode): ReactNode => <div className="w-160 p-4">{editor}</div>,
) {
  const setting = createEditorSetting();
  const adapter = createHandAdapter();
  const told: string[] = [];
  const built: Editor[] = [];
  const elementWith = (changed: Partial<ContentEditorProps> = {}) =>
    around(
      <ContentEditor
        editable
        adapter={adapter}
        {...props}
        {...changed}
        host={{ tell: (title) => told.push(title), ...props.host }}
        onReady={(editor) => {
          built.push(editor);
          props.onReady?.(editor);
        }}
      />,
    );
  const screen = await render(elementWith(), { wrapper: setting.wrapper });
  await expect.poll(() => built.length, { interval: 5 }).toBe(1);
  const editor = built[0]!;
  editor.view.focus();

  return {
    ...setting,
    screen,
    editor,
    adapter,
    /** The messages that the editor has told its host to show. */
    told,
    /** Every editor that was reported ready. */
    built,
    redraw: (changed: Partial<ContentEditorProps>) => screen.rerender(elementWith(changed)),
  };
}
