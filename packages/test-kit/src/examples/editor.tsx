/*
 * Draws the content editor with a full body, empty, read-only, in small type and with a format bar
 * drawn outside it. The editor code is loaded before the module finishes, and each example is
 * wrapped in a context with browser versions of the platform functions. The full page also joins a
 * title input to the editor, so that keys can lead from one to the other.
 */
import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import { useTitleEditorKeys } from '@velmora/app-shared/editor/use-title-editor-keys';
import type { Editor } from '@tiptap/core';
import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { createBrowserClipboard } from '@velmora/core/web/platform/browser-clipboard';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useRef, useState, type ReactNode } from 'react';
import { exampleAdapter } from '../editor/example-adapter';
import { EVERY_BLOCK, SHORT_BODY } from '../editor/example-bodies';
import { ExampleFormatBar } from '../editor/example-format-bar';
import type { ExampleGroup } from './example-group';

// Loaded before anything is drawn, because screenshots and tests do not wait for it.
await editorLoader.load();

/**
 * Created once, so the context value stays the same between renders. In `address`, '/blob:x'
 * becomes 'blob:x', while a path such as '/files/1' stays as it is, because the pattern matches
 * only at the start. With `noopener`, `window.open` returns `null` even when the window opens, so
 * the comparison in `open` gives true for an opened link.
 */
const PLATFORM: PlatformInterfaces = {
  // A body contains only paths, and no complete addresses. So the example upload returns a blob address with a slash
  // before it, which is removed here.
  sitePages: { origin: () => location.origin, address: (path) => path.replace(/^\/blob:/, 'blob:') },
  keptPictures: { source: (address) => address, forget() {} },
  clipboard: createBrowserClipboard(),
  linkOpening: { open: async (address) => window.open(address, '_blank', 'noopener') === null },
  fileDownload: { saveAddress: ({ address }) => void window.open(address, '_blank', 'noopener') },
};

function OnPlatform({ children }: { children: ReactNode }) {
  return <PlatformContext value={PLATFORM}>{children}</PlatformContext>;
}

function Page() {
  const [title, setTitle] = useState('第一週：先學會看，再學會賣');
  // Stays `null` until `onReady` hands over the editor. It is state and not a ref, so that the key
  // hook runs again with the real editor.
  const [editor, setEditor] = useState<Editor | null>(null);
  const titleInput = useRef<HTMLInputElement>(null);
  const keys = useTitleEditorKeys({
    titleInput,
    editor,
    hasBody: true,
    draft: () => title,
    setDraft: setTitle,
  });
  // Enter and ArrowDown in the title go to the hook. The other direction runs through
  // `keydownHook`, which passes it the keys pressed in the body.
  return (
    <div className="mx-auto max-w-200">
      <input
        ref={titleInput}
        aria-label="標題"
        className="mb-4 w-full pl-12 text-3xl/10 font-semibold outline-none"
        value={title}
        onChange={(event) => setTitle(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter') keys.onTitleEnter(event);
          if (event.key === 'ArrowDown') keys.onTitleArrowDown(event);
        }}
      />
      <ContentEditor
        editable
        adapter={exampleAdapter}
        content={EVERY_BLOCK}
        keydownHook={keys.onHostKeydown}
        onReady={setEditor}
      />
    </div>
  );
}

/**
 * The element is made once and drawn again on each render. State belongs to the mounted copy, so
 * after unmounting an example starts afresh.
 */
const example = (title: string, element: ReactNode, isWide = false): ExampleGroup => ({
  title,
  isWide,
  Examples: () => <OnPlatform>{element}</OnPlatform>,
});

export default [
  example('每一種區塊', <Page />, true),
  example('空白', <ContentEditor editable adapter={exampleAdapter} />),
  example('唯讀', <ContentEditor editable={false} adapter={exampleAdapter} content={SHORT_BODY} />),
  example('小字', <ContentEditor editable smallText adapter={exampleAdapter} content={SHORT_BODY} />),
  example('由宿主畫的格式列', <ExampleFormatBar />),
] satisfies ExampleGroup[];
