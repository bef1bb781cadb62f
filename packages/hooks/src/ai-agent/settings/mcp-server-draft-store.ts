import {
  mcpServerBoxesOf,
  mcpServerDraftShape,
  mcpServerFieldsOf,
  mcpServerFieldsValid,
  mergeMcpServerHeaders,
  type McpServerBoxes,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import type {
  McpServer,
  McpServerSavePayload,
  NewMcpServerPayload,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { changedFields } from '@velmora/core/form/changed-fields';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { rowDraftOf, type RowDraft } from '../../form/row-draft';
import type { SaveStep } from './forms/settings-form';
import type { RowFormSteps } from './forms/use-row-form';

export interface McpServerTypes {
  row: McpServer;
  boxes: McpServerBoxes;
  payload: McpServerSavePayload;
  newPayload: NewMcpServerPayload;
  deleted: void;
}

export type McpServerDraft = RowDraft<McpServer, McpServerBoxes> &
  Required<Omit<RowFormSteps<McpServerTypes, never>, 'paneOfRefusal'>>;
export type McpServerDraftStore = StoreApi<McpServerDraft>;

const rules = { boxesOf: mcpServerBoxesOf, shapeOf: mcpServerDraftShape, mergeLists: mergeMcpServerHeaders };

/** Contains a typed Service Token until it is saved, so it must not be logged or stored. */
export function createMcpServerDraftStore(server: McpServer | null): McpServerDraftStore {
  return createStore<McpServerDraft>((set, get) => {
    const fields = () => mcpServerFieldsOf(get().boxes);
    const changed = () => changedFields(fields(), mcpServerFieldsOf(get().saved));
    const stepOf = <Payload>(isReady: boolean, payload: () => Payload): SaveStep<Payload> =>
      isReady && isMcpServerDraftValid(get()) ? { kind: 'send', payload: payload() } : { kind: 'nothing' };

    return {
      ...rowDraftOf(rules, server, set, get),
      prepareSave: ({ readonly, saving, extra }) =>
        stepOf(!readonly && !saving, () => ({ ...changed(), ...extra })),
      prepareCreate: ({ saving, newFields }) =>
        stepOf(!saving && newFields !== null, () => ({ ...fields(), ...newFields })),
    };
  });
}

export const isMcpServerDraftValid = ({ boxes }: McpServerDraft): boolean => mcpServerFieldsValid(boxes);
