import {
  mcpServerBoxesOf,
  mcpServerDraftShape,
  mcpServerFieldsOf,
  mcpServerFieldsValid,
  type McpServerBoxes,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import type {
  McpServer,
  McpServerPayload,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { rowDraftOf, type RowDraft } from '../../form/row-draft';
import type { SaveStep } from './forms/settings-form';
import type { RowFormSteps } from './forms/use-row-form';

export interface McpServerTypes {
  row: McpServer;
  boxes: McpServerBoxes;
  payload: McpServerPayload;
  newPayload: McpServerPayload;
  deleted: void;
}

export type McpServerDraft = RowDraft<McpServer, McpServerBoxes> &
  Required<Omit<RowFormSteps<McpServerTypes, never>, 'paneOfRefusal'>>;
export type McpServerDraftStore = StoreApi<McpServerDraft>;

/** Holds a typed Service Token until its save has landed, so it must be neither logged nor stored. */
export function createMcpServerDraftStore(server: McpServer | null): McpServerDraftStore {
  return createStore<McpServerDraft>((set, get) => {
    const stepWith = (fields: PermissionFields | null): SaveStep<McpServerPayload> =>
      fields && isMcpServerDraftValid(get())
        ? { kind: 'send', payload: { ...mcpServerFieldsOf(get().boxes), ...fields } }
        : { kind: 'nothing' };

    return {
      ...rowDraftOf({ boxesOf: mcpServerBoxesOf, shapeOf: mcpServerDraftShape }, server, set, get),
      prepareSave: ({ readonly, saving, extra }) => stepWith(readonly || saving ? null : extra),
      prepareCreate: ({ saving, newFields }) => stepWith(saving ? null : newFields),
    };
  });
}

export const isMcpServerDraftValid = ({ boxes }: McpServerDraft): boolean => mcpServerFieldsValid(boxes);
