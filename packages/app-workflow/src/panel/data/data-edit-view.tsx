import { CodeBox } from '@velmora/app-shared/code/code-box';
import { readableJson } from '@velmora/core/json/readable-json';
import { PIN_KEEPS_NO_FILES } from '@velmora/core/workflow/node-data/pane-views';
import { readDraft } from '@velmora/core/workflow/pinned-data/pin-draft';
import type { PinnedItem } from '@velmora/core/workflow/pinned-data/pinned-data';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState } from 'react';
import { useReportHalfTyped } from '../fields/box/half-typed';

const EDIT_NOTE =
  '儲存後會釘選這些資料。手動執行整個工作流時會直接使用，不會執行這個節點；排程與 Webhook 執行仍照常執行。按「儲存並執行」則會真的執行這個節點，並先問你要不要更新釘選資料。';

export const EDIT_VIEW = '[data-test=data-edit-view]';

export interface DataEditViewProps {
  /** The initial content of the input. */
  items: readonly unknown[];
  /** True if the items have files, which are not pinned. */
  leavesFiles: boolean;
  /** False while the node runs or is read, because the items of its other outputs are not known yet. */
  canSave: boolean;
  onSave: (items: PinnedItem[]) => void;
  onCancel: () => void;
}

/** Lets the person type the output items of a node. */
export function DataEditView({ items, leavesFiles, canSave, onSave, onCancel }: DataEditViewProps) {
  const [opened] = useState(() => readableJson(items));
  const [draft, setDraft] = useState(opened);
  const [why, setWhy] = useState('');
  useReportHalfTyped(draft === opened ? null : draft, 'items');

  const save = () => {
    const read = readDraft(draft);
    setWhy(read.ok ? '' : read.why);
    if (read.ok) onSave(read.items);
  };
  return (
    <div data-test="data-edit-view" className="flex min-h-0 flex-1 flex-col">
      <div className="min-h-0 flex-1 overflow-auto p-3">
        <CodeBox
          language="json"
          ariaLabel="輸出資料 JSON"
          value={draft}
          onChange={setDraft}
          // The editor fills the whole input even with a short text, so that a press anywhere works.
          className="min-h-full [&_.cm-scroller]:grow [&_.cm-scroller]:items-stretch! [&>.cm-editor]:grow"
        />
      </div>
      {why && (
        <StatusText tone="error" role="alert" className="shrink-0 bg-danger-wash px-4 py-2">
          {why}
        </StatusText>
      )}
      <div className="flex shrink-0 flex-col gap-2 border-t border-line px-4 py-3">
        <p className="text-xs text-muted">
          {EDIT_NOTE}
          {leavesFiles && PIN_KEEPS_NO_FILES}
        </p>
        <div className="flex justify-end gap-2">
          <Button variant="outline" onClick={onCancel}>
            取消
          </Button>
          <Button variant="primary-outline" disabled={!canSave} onClick={save}>
            儲存
          </Button>
        </div>
      </div>
    </div>
  );
}
