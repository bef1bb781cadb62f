import { isJsonNode, type BodyDoc } from '@velmora/core/document/body-doc';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';
import { useMemo } from 'react';
import { ContentEditor } from '../editor/content-editor';
import type { ContentEditorProps } from '../editor/content-editor-props';

const EMPTY_BODY: BodyDoc = { type: 'doc', content: [] };

const refuse = () => Promise.reject(new Error('A recorded body cannot be changed.'));
const READ_ONLY_ADAPTER: EditorAdapter = {
  uploadImage: refuse,
  uploadFile: refuse,
  importImageFromUrl: refuse,
  importFileFromUrl: refuse,
  fetchBookmarkPreview: refuse,
};

export interface HistoryBodyViewProps {
  recordId: string;
  /** As the record's content holds it. Whatever is no `BodyDoc` is drawn as an empty body. */
  body: unknown;
  /** The kind's own nodes. */
  extensions?: ContentEditorProps['extraExtensions'];
  smallText?: boolean;
}

/** A recorded body, read-only. The editor's libraries load when the first one is drawn. */
export function HistoryBodyView({ recordId, body, extensions, smallText = false }: HistoryBodyViewProps) {
  const content = isJsonNode(body) ? body : EMPTY_BODY;
  // An editor reads its content once, and a record that groups changes can be read again with another body.
  const key = useMemo(() => `${recordId}:${JSON.stringify(content)}`, [recordId, content]);
  return (
    // No block can be dragged here, so the body needs no gutter for the handle.
    <div data-test="history-body" className="[--editor-gutter:0]">
      <ContentEditor
        key={key}
        editable={false}
        content={content}
        adapter={READ_ONLY_ADAPTER}
        extraExtensions={extensions}
        smallText={smallText}
      />
    </div>
  );
}
