/*
 * Draws the editing surface once its libraries are loaded, and an error text if loading failed.
 * The parts come from the loader in the context, and the component joins them with what the
 * surface must not fetch itself: the origin, the addresses of pictures, a picker and a way to show
 * messages. Whatever the host or the page passes explicitly goes before these defaults.
 */
import { logError } from '@velmora/core/http/log-error';
import { cn } from '@velmora/core/look/cn';
import type { Tell } from '@velmora/editor/content-editor/editor-adapter';
import { drawnMediaSrc } from '@velmora/editor/paste-media/media-addresses';
import { useKeptPictures, useSitePages } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { StatusText } from '@velmora/ui/form/status-text';
import { useContext, useEffect, useState } from 'react';
import { useDrawnPicture } from '../conversation/text/use-drawn-picture';
import type { ContentEditorProps, EditorHost } from './content-editor-props';
import { EditorLoaderContext, type EditorParts } from './editor-loader';
import { EditorAskPickerContext } from './uploads/editor-ask-picker-context';

const NO_HOST: EditorHost = {};

/** The editor for all bodies. It does not store the body, and makes no requests itself. */
export function ContentEditor({ host = NO_HOST, askPicker, ...props }: ContentEditorProps) {
  const parts = useEditorParts();
  const sitePages = useSitePages();
  const keptPictures = useKeptPictures();
  const drawn = useDrawnPicture();
  const services = useWorkspaceServices();
  const pagePicker = useContext(EditorAskPickerContext);

  // Without workspace services the message is dropped silently. An empty description becomes
  // undefined.
  const toast: Tell = (title, description) =>
    void services?.toast.show({ title, description: description || undefined, tone: 'warning' });

  // The order of the props counts: members of the host replace props of the same name, and the
  // props written after both spreads replace either.
  return (
    <div className={cn(props.fillHeight && 'flex grow flex-col')}>
      {parts === 'failed' && (
        <StatusText tone="error" data-test="content-editor-load-failed">
          編輯器載入失敗，請重新整理再試一次。
        </StatusText>
      )}
      {parts && parts !== 'failed' && (
        <parts.EditorSurface
          {...props}
          {...host}
          libs={parts.libs}
          tell={host.tell ?? toast}
          askPicker={askPicker ?? pagePicker ?? undefined}
          origin={sitePages.origin()}
          pictureSource={(src) =>
            keptPictures.source(drawn(drawnMediaSrc(src, (path) => sitePages.address(path))))
          }
        />
      )}
    </div>
  );
}

/**
 * Returns null while the editor loads. After a failure, loading is only repeated for the next editor that is mounted.
 */
function useEditorParts(): EditorParts | 'failed' | null {
  const loader = useContext(EditorLoaderContext);
  // If the loader already holds the parts, the surface is drawn in the first render, without a
  // moment of null.
  const [parts, setParts] = useState<EditorParts | 'failed' | null>(loader.loaded);
  useEffect(() => {
    // The value 'failed' also ends the effect here, so setting it does not start another attempt.
    if (parts) return;
    let isDrawn = true;
    loader.load().then(
      (loaded) => isDrawn && setParts(loaded),
      (error: unknown) => {
        // An editor that was removed while loading neither logs the failure nor sets state.
        if (!isDrawn) return;
        logError('[editor] could not load the editor libraries', error);
        setParts('failed');
      },
    );
    return () => {
      isDrawn = false;
    };
  }, [loader, parts]);
  return parts;
}
