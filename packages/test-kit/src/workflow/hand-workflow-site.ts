import type { HttpSendOptions } from '@velmora/core/http/http-client';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { createEditorStore } from '@velmora/hooks/workflow/editor-store';
import { vi } from 'vitest';
import type { HandCall } from '../hand-calls';
import { handHttp } from '../hand-http';

/** The editor of a workflow whose graph is `graph`. The test answers its requests by hand. */
export async function handWorkflowSite(graph: WorkflowGraph) {
  const { http, requests } = handHttp();
  const editor = createEditorStore({ http, onWorkflow() {} });
  const returned = new Set<HandCall<[path: string, options?: HttpSendOptions], unknown>>();

  /** The requests whose path ends with these words. */
  const sent = (method: string, pathEnd: string) =>
    requests.calls.filter(
      ({ args: [path, options] }) =>
        (options?.method ?? 'GET') === method && decodeURIComponent(path).endsWith(pathEnd),
    );
  /** Waits for the next request with this method and this end of its path. Each request is returned only once. */
  const next = (method: string, pathEnd: string) =>
    vi.waitFor(
      () => {
        const call = sent(method, pathEnd).find((each) => !returned.has(each));
        if (!call) throw new Error(`${method} ${pathEnd} was not asked for`);
        returned.add(call);
        return call;
      },
      { interval: 1, timeout: 30_000 },
    );
  let saved = graph;
  const recordOf = (id: string) => ({
    data: { id, name: id, is_active: false, may_edit: true, graph: saved },
  });
  const answerRead = async (id: string) => (await next('GET', `/workflows/${id}`)).answer(recordOf(id));

  const site = {
    http,
    editor,
    sent,
    next,
    async open(id: string) {
      const opened = editor.getState().open(id);
      await answerRead(id);
      await opened;
    },
    answerRead,
    async saveGraph(id: string) {
      await answerRead(id);
      const save = await next('PUT', `/workflows/${id}/graph`);
      saved = (save.args[1]!.json as { graph: WorkflowGraph }).graph;
      await save.answer(recordOf(id));
    },
    /** Responds to the read of the runs before a new one, and returns the request that starts it. */
    async nextStart(pathEnd: string) {
      await (await next('GET', '/runs?page=1')).answer({ data: [] });
      return next('POST', pathEnd);
    },
  };
  await site.open('w');
  return site;
}
