/*
 * Puts the form of an MCP server into the shared panel with its title, delete button and empty
 * state. Form and panel get the same binding, so they always speak of the same subject. Deleting
 * takes two steps: the button asks the question through the panel's store, and `RowPanel` gets the
 * words for it.
 */
import { DELETE_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import { mayDeleteSubject } from '@velmora/core/ai-agent/settings/lists/row-subject';
import {
  MCP_SERVER_EMPTY_PANEL,
  mcpServerDeleteQuestion,
  mcpServerPanelTitle,
  NEW_MCP_SERVER_TITLE,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-words';
import { Button } from '@velmora/ui/button/button';
import { RowPanel } from '../row-panel';
import { McpServerForm, type McpServerFormBinding } from './mcp-server-form';

export interface McpServerPanelProps {
  binding: McpServerFormBinding;
  onCreate(): void;
  onOpenMobileSidebar(): void;
}

export function McpServerPanel({ binding, onCreate, onOpenMobileSidebar }: McpServerPanelProps) {
  // Also names the server in the delete question, so the question and the title cannot differ.
  const title = mcpServerPanelTitle(binding.subject);
  // The delete button is left out, not disabled, if the subject may not be deleted. It only asks:
  // nothing is deleted by this press.
  return (
    <RowPanel
      binding={binding}
      title={title}
      actions={
        mayDeleteSubject(binding.subject) && (
          <Button variant="danger-link" onClick={binding.panel.getState().askDelete}>
            {DELETE_LABEL}
          </Button>
        )
      }
      emptyWords={MCP_SERVER_EMPTY_PANEL}
      create={{ label: NEW_MCP_SERVER_TITLE, onClick: onCreate }}
      deleteQuestion={{ title: '刪除 MCP 伺服器', message: mcpServerDeleteQuestion(title) }}
      onOpenMobileSidebar={onOpenMobileSidebar}
    >
      <McpServerForm binding={binding} />
    </RowPanel>
  );
}
