/*
 * Shows the MCP servers in the grouped list that is shared with other settings. It adds what is
 * special to servers: the key prefix under which folded groups are stored, and a row that tells
 * whether a server is disabled or cannot be edited.
 */
import { type Read } from '@velmora/core/async/read';
import { PlaceGroupedList } from '../place-grouped-list';
import { MCP_SERVER_FOLD_PREFIX } from '@velmora/core/ai-agent/settings/lists/list-words';
import type { McpServer } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { RowLines } from '../row-lines';

export interface McpServerListProps {
  servers: readonly McpServer[];
  projects: readonly PlaceProject[];
  /**
   * With null, no server is marked as the open one.
   */
  activeServerId: string | null;
  loading: boolean;
  read: Read<unknown>;
  onSelect(server: McpServer): void;
}

/**
 * `list` holds the props that `PlaceGroupedList` takes under the same names, so a prop added to
 * the interface reaches it without a change here.
 */
export function McpServerList({ servers, activeServerId, ...list }: McpServerListProps) {
  // The two marks are independent: a disabled server is dimmed and has a note, and one without
  // `can_edit` is readonly, so a row can show both.
  return (
    <PlaceGroupedList
      {...list}
      rows={servers}
      activeId={activeServerId}
      testPrefix="mcp-server"
      storagePrefix={MCP_SERVER_FOLD_PREFIX}
      renderRow={({ name, enabled, can_edit }) => (
        <RowLines
          name={name}
          note={enabled ? null : '已停用'}
          dimmed={!enabled}
          readonly={!can_edit}
          testPrefix="mcp-server"
        />
      )}
    />
  );
}
