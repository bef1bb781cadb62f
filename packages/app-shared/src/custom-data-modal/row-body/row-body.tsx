import { ROW_BODY_UNDRAWABLE } from '@velmora/core/custom-data/row/row-save-warnings';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';
import { StatusText } from '@velmora/ui/form/status-text';
import { ContentEditor } from '../../editor/content-editor';
import type { ContentEditorProps } from '../../editor/content-editor-props';
import type { RowModalBodyScreen } from './use-row-modal-body';

export interface RowBodyProps extends Pick<ContentEditorProps, 'fillHeight' | 'keydownHook' | 'askPicker'> {
  body: RowModalBodyScreen;
}

/**
 * The 內容 of a Row Modal. The editor starts empty and is filled from the row's log or, for a new row, with its first
 * content.
 */
export function RowBody({ body, ...props }: RowBodyProps) {
  const { parts, adapter, editable, onReady, onDocChanged } = body;
  if (body.buildFailed) return <NotLoaded />;
  if (!parts) return null;
  return (
    <>
      {body.isUndrawable && (
        <StatusText tone="error" className="mb-2 pl-12">
          {ROW_BODY_UNDRAWABLE}
        </StatusText>
      )}
      <div className="contents" data-body-reading={body.isReading || undefined}>
        <ContentEditor
          {...props}
          docMode="collab"
          editable={editable}
          adapter={adapter}
          extraExtensions={parts.extensions}
          onReady={onReady}
          onDocChanged={onDocChanged}
        />
      </div>
    </>
  );
}
