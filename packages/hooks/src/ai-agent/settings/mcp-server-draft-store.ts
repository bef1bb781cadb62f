/*
 * Holds the draft of one MCP server: the general row draft, extended by the header rows as typed
 * and by the steps that turn the boxes into a payload. Edits go into the draft, and a save reads
 * the boxes from it when it is prepared. The steps return only "send" or "nothing", which is why
 * the draft names no pane for a refusal.
 */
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
import {
  hasValueWithoutKey,
  shownKeyValueRows,
  type KeyValuePairs,
  type KeyValueRow,
} from '@velmora/core/form/key-value-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { rowDraftOf, type RowDraft, type RowDraftRules } from '../../form/row-draft';
import type { RowFormSteps, SaveStep } from './forms/use-row-form';

export interface McpServerTypes {
  row: McpServer;
  boxes: McpServerBoxes;
  payload: McpServerSavePayload;
  newPayload: NewMcpServerPayload;
  deleted: void;
}

export type McpServerDraft = RowDraft<McpServer, McpServerBoxes> &
  Required<Omit<RowFormSteps<McpServerTypes, never>, 'paneOfRefusal'>> & {
    /** The headers as they were typed. A value without a name is only in here. */
    headerRows: readonly KeyValueRow[];
    editHeaders(headers: KeyValuePairs, rows: readonly KeyValueRow[]): void;
  };
export type McpServerDraftStore = StoreApi<McpServerDraft>;

const rules: RowDraftRules<McpServer, McpServerBoxes> = {
  boxesOf: mcpServerBoxesOf,
  shapeOf: mcpServerDraftShape,
  mergeLists: mergeMcpServerHeaders,
  copiedFrom: ({ token: _token, ...typed }) => typed,
};

/** Contains a typed Service Token until it is saved, so it must not be logged or stored. */
export function createMcpServerDraftStore(server: McpServer | null): McpServerDraftStore {
  return createStore<McpServerDraft>((set, get) => {
    // `get()` has no state until this creator has returned, so these are functions. They read the
    // current boxes at each call.
    const fields = () => mcpServerFieldsOf(get().boxes);
    const changed = () => changedFields(fields(), mcpServerFieldsOf(get().saved));
    const stepOf = <Payload>(isReady: boolean, payload: () => Payload): SaveStep<Payload> =>
      isReady && isMcpServerDraftValid(get()) ? { kind: 'send', payload: payload() } : { kind: 'nothing' };

    const draft = rowDraftOf(rules, server, set, get);
    // No save sends a header value without a name. If there is one, `useRowForm` therefore asks
    // before the person leaves, even while a save is under way.
    const hasIncomplete = () => hasValueWithoutKey(shownKeyValueRows(get().boxes.headers, get().headerRows));

    return {
      ...draft,
      isUnsaved: (readonly) => draft.isUnsaved(readonly) || (!readonly && hasIncomplete()),
      hasIncomplete,
      headerRows: [],
      editHeaders(headers, headerRows) {
        set({ headerRows });
        draft.edit({ headers });
      },
      // Only changed fields are sent. `extra` is spread last, so it wins over a changed field of
      // the same name.
      prepareSave: ({ readonly, saving, extra }) =>
        stepOf(!readonly && !saving, () => ({ ...changed(), ...extra })),
      // Sends all fields, as a new row has no earlier values on the site. While `newFields` is
      // null, nothing is created.
      prepareCreate: ({ saving, newFields }) =>
        stepOf(!saving && newFields !== null, () => ({ ...fields(), ...newFields })),
    };
  });
}

/**
 * Looks only at the boxes, so a header value without a name does not stop a save.
 */
export const isMcpServerDraftValid = ({ boxes }: McpServerDraft): boolean => mcpServerFieldsValid(boxes);
