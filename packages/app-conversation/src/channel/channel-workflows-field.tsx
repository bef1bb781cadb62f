/*
 * Shows the workflows of a group and lets the person add or remove them. The parent owns the
 * selected ids and passes them in, while the picker store owns the search text and the found
 * candidates. A click in either list sends a whole new id list up through onChange, and the next
 * value that comes down moves the workflow from one list to the other. Nothing is saved here.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { withWorkflowToggled } from '@velmora/core/conversation/channel-editing';
import { loadedRead, mapRead, noneWords, readWhileSearching, rowsOf } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { WorkflowCandidatePicker } from '@velmora/hooks/conversation/pickers/workflow-candidate-picker';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useStore } from 'zustand';

const WORKFLOW_WORD = '工作流';

export interface ChannelWorkflowsFieldProps {
  /**
   * A zustand store, so a change to its search text or results renders this field again without
   * the parent taking part.
   */
  picker: WorkflowCandidatePicker;
  /** The ids of the workflows in the group. */
  value: readonly string[];
  /** The names of the workflows that were in the group when the dialog opened, by their ids. */
  memberNames: ReadonlyMap<string, string>;
  /**
   * Gets the complete new list, not just the id that was clicked.
   */
  onChange: (ids: string[]) => void;
}

export function ChannelWorkflowsField({ picker, value, memberNames, onChange }: ChannelWorkflowsFieldProps) {
  const { found, loading, query, setQuery } = useStore(picker);
  const candidates = rowsOf(found);
  // Leaves out what is already in the group, so no id is in both lists. With value [a] and found
  // rows a and b, only b is offered.
  const offeredOf = (rows: typeof candidates) => rows.filter(({ id }) => !value.includes(id));
  // The filter is applied to the read itself, so the status line and the add buttons below work
  // from the same filtered rows.
  const read = mapRead(found, offeredOf);
  const offered = rowsOf(read);
  const toggle = (id: string) => onChange(withWorkflowToggled(value, id));
  // Searches the unfiltered candidates, because a workflow that was just added is no longer among
  // the offered ones and is not in memberNames either. An empty name also falls through to the
  // next choice, and the general word is shown once no source has a name.
  const nameOf = (id: string) =>
    memberNames.get(id) || candidates.find((candidate) => candidate.id === id)?.name || WORKFLOW_WORD;

  return (
    <Label label={WORKFLOW_WORD} role="group" aria-label={WORKFLOW_WORD} data-test="channel-workflows">
      {/* The workflows of the group are part of the conversation, so they need not be read. */}
      <ReadLine read={loadedRead(value)} none={noneWords('還沒有加入工作流。')} size="xs" />
      {value.length > 0 && (
        <ul className="divide-y divide-line rounded-md border border-line">
          {value.map((id) => (
            <li
              key={id}
              data-test={`channel-workflow-${id}`}
              className="flex items-center gap-2 py-1 pr-1 pl-3"
            >
              <ConversationIcon name="workflow" className="text-muted" />
              <span className="grow truncate">{toVisibleText(nameOf(id))}</span>
              <Button
                variant="quiet"
                size="toolbar"
                data-test={`channel-workflow-remove-${id}`}
                onClick={() => toggle(id)}
              >
                移除
              </Button>
            </li>
          ))}
        </ul>
      )}
      <TextInput
        aria-label="加入工作流"
        enterKeyHint="search"
        placeholder="加入工作流：搜尋名稱"
        data-test="channel-workflow-search"
        value={query}
        onChange={(words) => setQuery(String(words))}
      />
      <ReadLine
        read={loading ? readWhileSearching(read) : read}
        none={noneWords(query.trim() ? '沒有找到其他工作流。' : '沒有其他工作流可以加入。')}
        size="xs"
      />
      {offered.length > 0 && (
        <div className="max-h-40 overflow-y-auto rounded-md border border-line p-1">
          {offered.map(({ id, name, place }) => (
            <button
              key={id}
              type="button"
              data-test={`channel-workflow-add-${id}`}
              className="flex h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 text-left -outline-offset-2 hover:bg-surface-hover"
              onClick={() => toggle(id)}
            >
              <ConversationIcon name="workflow" className="text-muted" />
              <span className="truncate">{toVisibleText(name)}</span>
              <span className="truncate text-xs text-muted">{place}</span>
            </button>
          ))}
        </div>
      )}
    </Label>
  );
}
