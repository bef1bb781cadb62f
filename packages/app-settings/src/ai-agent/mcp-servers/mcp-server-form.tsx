/*
 * Connects the draft of one MCP server to the form frame that the AI settings share. The row comes
 * from the binding, the store holds what is typed, and `useRowForm` combines both into the state
 * for panes, saving and locking. The basic pane then edits the same store that the save button is
 * checked against.
 */
import { COMMON_PANE_TABS, railTabsOf } from '@velmora/core/ai-agent/settings/lists/rail-tabs';
import { subjectRow } from '@velmora/core/ai-agent/settings/lists/row-subject';
import { noneWords } from '@velmora/core/async/read';
import { useRowForm, type RowBinding } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import {
  createMcpServerDraftStore,
  isMcpServerDraftValid,
  type McpServerTypes,
} from '@velmora/hooks/ai-agent/settings/mcp-server-draft-store';
import { useState } from 'react';
import { useStore } from 'zustand';
import { SaveButton } from '@velmora/app-shared/question/save-button';
import { RowForm } from '../row-form';
import { McpServerBasicPane } from './mcp-server-basic-pane';

export type McpServerFormBinding = RowBinding<McpServerTypes, 'mcp'>;

export function McpServerForm({ binding }: { binding: McpServerFormBinding }) {
  const server = subjectRow(binding.subject);
  // The initializer runs once per mount, so typed text survives each later render. A new `server`
  // does not create a new store.
  const [store] = useState(() => createMcpServerDraftStore(server));
  const form = useRowForm(binding, store, store.getState());
  // The selector gives a boolean, so this subscription asks for a render when the validity flips,
  // not on each key.
  const isValid = useStore(store, isMcpServerDraftValid);

  // Saving needs a valid draft and also waits for the reads that the form depends on. Either one
  // alone keeps the button disabled.
  return (
    <RowForm<'mcp'>
      form={form}
      testPrefix="mcp-server"
      railLabel="MCP 伺服器設定分頁"
      tabs={railTabsOf(form.panes, COMMON_PANE_TABS)}
      emptyNote={noneWords('還沒有加入任何對象。只有擁有者能使用這個 MCP 伺服器。')}
      footer={<SaveButton type="submit" saving={form.saving} disabled={!isValid || form.waitsForRead} />}
    >
      <McpServerBasicPane store={store} server={server} readonly={form.readonly} />
    </RowForm>
  );
}
