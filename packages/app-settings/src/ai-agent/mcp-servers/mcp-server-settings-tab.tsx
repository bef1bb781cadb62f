/*
 * Ties the MCP server list to the shared row-tab logic and returns a view made of a list, a create
 * button and a panel. The navigation frame drives it: its page decides whether the query is
 * enabled and which row is active. The query's rows go both to the list and to `useRowTab`, whose
 * binding the panel receives. Picking or creating a row goes back through the frame, so no
 * selection is stored here.
 */
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import { MCP_SERVER_LIST_LOAD_FAILED } from '@velmora/core/ai-agent/settings/lists/list-words';
import {
  createMcpServer,
  deleteMcpServer,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { saveMcpServer } from '@velmora/core/ai-agent/settings/mcp-servers/save-mcp-server';
import { NEW_MCP_SERVER_TITLE } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-words';
import { readOf } from '@velmora/core/async/read';
import type { McpServerTypes } from '@velmora/hooks/ai-agent/settings/mcp-server-draft-store';
import {
  dropServer,
  lookAtMcpServersAgain,
  markMcpServersStale,
  putSavedServer,
  reloadMcpServers,
  useMcpServers,
} from '@velmora/hooks/ai-agent/settings/use-mcp-servers';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { SettingsListPanel, type SettingsListView } from '../settings-list-panel';
import { useRowTab, type RowList } from '../use-row-tab';
import { useSettingsListNavigation } from '../use-settings-list-navigation';
import { McpServerList } from './mcp-server-list';
import { McpServerPanel } from './mcp-server-panel';

/**
 * Built once at module level, so `useRowTab` gets the same object on each render. The HTTP client
 * is passed in through `requests`.
 */
const MCP_SERVERS: RowList<McpServerTypes, 'mcp'> = {
  list: 'mcp',
  requests: (http) => ({
    create: (payload) => createMcpServer(http, payload),
    update: (id, payload, saved) => saveMcpServer(http, id, payload, saved),
    remove: (id) => deleteMcpServer(http, id),
    nameOf: ({ name }) => name,
  }),
  put: putSavedServer,
  drop: dropServer,
  markStale: markMcpServersStale,
  reload: reloadMcpServers,
  lookAgain: lookAtMcpServersAgain,
};

/** The MCP tab: external servers whose tools the agents may use. Anybody may connect one. */
export function McpServerSettingsTab() {
  const navigation = useSettingsListNavigation('mcp');
  return <SettingsListPanel view={useMcpServerTab(navigation.frame)} navigation={navigation} />;
}

function useMcpServerTab(frame: AiAgentNavigator): SettingsListView {
  const query = useMcpServers({ enabled: frame.page.tab === 'mcp' });
  const { data: list, isFetching } = query;
  // Until there is an answer, `list` is undefined: the rows become an empty array, but the
  // permissions for a new server stay undefined. An empty array therefore does not prove that
  // there are no servers, which is why the list also gets `read`.
  const servers = list?.data ?? [];
  const binding = useRowTab(frame, MCP_SERVERS, servers, list?.new_server_permissions);
  // Shared by the round button and the panel, so both open a new row the same way.
  const connect = () => frame.openNewRow('mcp');

  return {
    list: (
      <McpServerList
        servers={servers}
        projects={list?.projects ?? []}
        activeServerId={frame.page.rowId}
        loading={isFetching}
        read={readOf(query, () => MCP_SERVER_LIST_LOAD_FAILED)}
        onSelect={({ id }) => frame.pickRow('mcp', id)}
      />
    ),
    createButton: (
      <CreateRoundButton label={NEW_MCP_SERVER_TITLE} data-test="create-mcp-server" onClick={connect} />
    ),
    panel: (
      <McpServerPanel binding={binding} onCreate={connect} onOpenMobileSidebar={frame.openMobileSidebar} />
    ),
  };
}
