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
  /** The body from the record's content. If it is not a valid `BodyDoc`, an empty body is shown. */
  body: unknown;
  /** Additional extensions for the kind of the body. */
  extensions?: ContentEditorProps['extraExtensions'];
  smallText?: boolean;
}

/** An old version of a body, read-only. The editor is loaded when the first one is shown. */
export function HistoryBodyView({ recordId, body, extensions, smallText = false }: HistoryBodyViewProps) {
  const content = isJsonNode(body) ? body : EMPTY_BODY;
  // An editor reads its content only once, but a record that combines several changes can be read again with another
  // body.
  const key = useMemo(() => `${recordId}:${JSON.stringify(content)}`, [recordId, content]);
  return (
    // Blocks cannot be dragged here, so there is no margin for the grip.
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
