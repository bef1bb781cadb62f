/*
 * Connects the form of the open node to a preview store that lives as long as the component. Name,
 * values and pinned data pass through `names` before the store follows them, and the error
 * messages pass through it on the way back.
 */
import type { NamesOnSite } from '@velmora/core/workflow/graph/names-on-site';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { shownPreviews, type ShownPreviews } from '@velmora/core/workflow/node-form/shown-previews';
import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createFieldPreviews, type FollowedNode } from './field-previews';

export interface FieldPreviews extends ShownPreviews {
  loading: boolean;
  /** False if the nodes before this one must be run first. True while that is not known. */
  hasInput: boolean;
}

/** The results of the Expressions in the open node. They are updated while it is edited. */
export function useFieldPreviews({
  fields,
  names,
  workflowId,
  nodeName,
  nodeType,
  isTrigger,
  values,
  pinData,
  saved,
  endedRun,
}: FollowedNode & { fields: readonly NodeField[]; names: NamesOnSite }): FieldPreviews {
  const http = useHttpClient();
  // Created once per mount, because the store keeps the followed node and the reads that are under
  // way.
  const [previews] = useState(() => createFieldPreviews({ http }));

  // Memoised because the effect below depends on the identity of the result.
  const asked = useMemo(() => names.fieldsOf(values), [names, values]);
  const pins = useMemo(() => names.pinsOf(pinData), [names, pinData]);
  const name = names.nameOf(nodeName);
  // Runs on each change, but `follow` compares with the node before, so typing does not read the
  // input again.
  useEffect(() => {
    const node = { workflowId, nodeName: name, nodeType, isTrigger, values: asked, pinData: pins };
    previews.getState().follow({ ...node, saved, endedRun });
  }, [previews, workflowId, name, nodeType, isTrigger, asked, pins, saved, endedRun]);
  // Kept apart from the effect above. Disposing there at each change would forget the followed
  // node, so every edit would look like another node and read its input again.
  useEffect(() => () => previews.getState().dispose(), [previews]);

  const workedOut = useStore(previews, (state) => state.values);
  const errors = useStore(previews, (state) => state.errors);
  const shown = useMemo(() => {
    const messages = Object.entries(errors).map(([key, message]) => [key, names.messageOf(message)]);
    return shownPreviews(fields, values, { values: workedOut, errors: Object.fromEntries(messages) });
  }, [fields, values, workedOut, errors, names]);
  return {
    ...shown,
    loading: useStore(previews, (state) => state.loading),
    hasInput: useStore(
      previews,
      ({ items, files, isInputRead }) => !isInputRead || items.length > 0 || files.length > 0,
    ),
  };
}
