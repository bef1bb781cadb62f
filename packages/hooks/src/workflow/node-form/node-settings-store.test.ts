/*
 * Drives the edited copy of an open node against a real graph store, with a fixed type lookup and
 * no rendered form. Each test opens a node, edits it through the settings store, and compares what
 * reached the graph with what the view and the unsaved-work check report. The copy reaches the
 * graph only by applying, closing or opening another node, so the order of these calls is what
 * most expectations depend on. The tests share one switch that makes the node types look unread.
 */
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { createGraphStore } from '../graph/graph-store';
import { createNodeSettingsStore, hasUnsavedWork, nodeSettingsView } from './node-settings-store';

/**
 * Each field triggers one special case: text in `code` is rewritten when a node is renamed, a
 * blank `note` still counts because it is an option, and `columns` loses Expressions that are
 * still empty.
 */
const code = nodeTypeWith(
  [
    { key: 'code', kind: 'code', wholeTextNamesNodes: true },
    { key: 'options', kind: 'group', readsTopFirst: ['note'] },
    { key: 'columns', kind: 'resourceMapper' },
  ],
  'code',
);
/**
 * The lookup reads this at each call, so a node that is already open sees the change too. A test
 * that clears it must set it again, because the later tests need the types.
 */
let areTypesRead = true;
const typeOf = (name: string) => (areTypesRead && name === 'code' ? code : undefined);

const node = (name: string, more: object = {}): GraphNode => ({
  id: name,
  name,
  type: 'code',
  position: [0, 0],
  ...more,
});

function openEditor(...nodes: GraphNode[]) {
  const graph = createGraphStore({ typeOf });
  const load = (loaded: WorkflowGraph) => graph.getState().setGraph(loaded);
  load({ nodes });
  const settings = createNodeSettingsStore({ graph, typeOf });
  return {
    graph,
    settings,
    load,
    // A function, because the store replaces its state object at each change and a kept one would
    // be out of date.
    now: () => settings.getState(),
    nodeNow: (name: string) => graph.getState().graph.nodes.find((each) => each.name === name),
    view: () => nodeSettingsView(graph.getState().graph, settings.getState(), typeOf),
    isUnsaved: () => hasUnsavedWork(graph, settings),
  };
}

/**
 * Nearly every setting has a value of the wrong type or outside its range, and `unknown` is a key
 * without a setting.
 */
const BY_HAND = node('手寫', {
  parameters: [],
  disabled: 'true',
  retryOnFail: 1,
  maxTries: '9',
  waitBetweenTries: -5,
  onError: 'newWord',
  turnCap: 'many',
  notes: null,
  unknown: { key: [1] },
});

describe('the edited copy of a node', () => {
  it('opening and closing a node changes nothing, whatever it contains', () => {
    // The computed key makes `__proto__` an own property. Written plainly, it would set the
    // prototype and be missing from the copy.
    const nested = node('甲', { parameters: { a: { b: [{ c: null }] }, ['__proto__']: 1 } });
    const { graph, now, view, isUnsaved } = openEditor(BY_HAND, nested, node('乙'), node('constructor'));
    const before = graph.getState().graph;
    for (const { name } of before.nodes) {
      now().open(name);
      expect(view()).toMatchObject({ isOpen: true, isDirty: false, node: { name } });
      now().close();
    }
    // The same object, not just an equal one: closing applies the copy, and that must return
    // before the edit if nothing differs.
    expect(graph.getState().graph).toBe(before);
    expect(isUnsaved()).toBe(false);
    expect(view()).toMatchObject({ isOpen: false, isDirty: false, node: null, type: null });
  });

  it('reads the settings in the same way as the engine, and saves them within their limits', () => {
    const { now, nodeNow } = openEditor(BY_HAND);
    now().open('手寫');
    const { draft } = now();
    // Text and numbers do not count as true, the text "9" is read as a number and capped at 5, and
    // -5 is raised to 0.
    expect(draft).toMatchObject({ disabled: false, retryOnFail: false, maxTries: 5, waitBetweenTries: 0 });
    expect(draft).toMatchObject({ onError: 'newWord', turnCap: null, notes: '' });

    // The draft takes these values unchanged. They are limited on the way to the graph, so 20,000
    // becomes 10,000 and 9000 becomes 5000.
    now().setDraft({ turnCap: 20_000, waitBetweenTries: 9000, maxTries: Number.NaN });
    now().apply();
    expect(nodeNow('手寫')).toMatchObject({ turnCap: 10_000, waitBetweenTries: 5000, maxTries: 1 });
    expect(nodeNow('手寫')).toMatchObject({ onError: 'newWord', unknown: { key: [1] } });
    now().setDraft({ turnCap: null });
    now().close();
    expect(nodeNow('手寫')).not.toHaveProperty('turnCap');
  });

  it('typed text counts as unsaved work until it is discarded', () => {
    const { graph, now, view, isUnsaved } = openEditor(node('甲', { parameters: { code: 'a' } }));
    const before = graph.getState().graph;
    now().open('甲');
    now().setValue('code', 'b');
    expect([view().isDirty, isUnsaved(), graph.getState().isDirty]).toEqual([true, true, false]);
    now().setValue('code', 'a');
    // The node has neither key, so a blank value is compared as the missing one and does not count
    // as a change.
    now().setValue('more', '');
    now().setValue('limit', null);
    expect(isUnsaved()).toBe(false);

    now().setValue('code', 'c');
    now().cancel();
    expect([isUnsaved(), graph.getState().graph === before]).toEqual([false, true]);
  });

  it('an option without a value can be added and removed by itself, also if the types are read late', () => {
    const { now, nodeNow } = openEditor(node('甲', { parameters: { code: 'a' } }));
    // Both rounds use the same editor: the first adds the blank option, and the second starts with
    // it and removes it.
    for (const parameters of [{ code: 'a', note: '' }, { code: 'a' }]) {
      // The fields are looked up again on closing. If they were fixed on opening, `note` would not
      // be known as an option and its blank value would be dropped.
      areTypesRead = false;
      now().open('甲');
      areTypesRead = true;
      now().setValue('note', 'note' in parameters ? '' : undefined);
      now().close();
      expect(nodeNow('甲')!.parameters).toEqual(parameters);
    }
  });

  it('a column that was only switched to an Expression is not written, but stays one while the node is open', () => {
    // Column 2 was already saved as an empty Expression, so it stays. Column 3 is new and is left
    // out when comparing and writing.
    const columns = { mode: 'define', values: { 1: 'a', 2: '=' } };
    const { now, nodeNow, view } = openEditor(node('甲', { parameters: { columns } }));
    now().open('甲');
    const switched = { mode: 'define', values: { ...columns.values, 3: '=' } };
    now().setValue('columns', switched);
    expect(view().isDirty).toBe(false);
    now().setValue('code', 'b');
    now().apply();
    // The second one was saved like this, and only the person can tell whether it is meant.
    expect(nodeNow('甲')!.parameters).toEqual({ code: 'b', columns });
    expect([now().values.columns, view().isDirty]).toEqual([switched, false]);
  });

  it('renames together with the other changes, and uses the name that the node got', () => {
    const own = { code: "return $('甲').all()" };
    const { graph, now, nodeNow, view } = openEditor(node('甲', { parameters: own }), node('乙'));
    now().open('甲');
    // The spaces are removed, and as another node already has the name 乙, this one becomes 乙 2.
    now().setDraft({ name: ' 乙 ', notes: '記' });
    let steps = 0;
    graph.subscribe(() => (steps += 1));
    expect(now().apply()).toBe('乙 2');
    // Settings and name are written by one edit, so one undo takes back both.
    expect(steps).toBe(1);
    expect(nodeNow('乙 2')).toMatchObject({ notes: '記', parameters: { code: "return $('乙 2').all()" } });
    expect(now()).toMatchObject({ openName: '乙 2', draft: { name: '乙 2' } });
    expect(view().isDirty).toBe(false);
  });

  it('keeps typed text when another node is opened, and drops it when another workflow is', () => {
    const { now, nodeNow, load, view } = openEditor(node('甲'), node('乙'));
    now().open('甲');
    now().setValue('code', 'b');
    now().open('乙');
    expect(nodeNow('甲')?.parameters).toEqual({ code: 'b' });

    now().setValue('code', 'c');
    // This graph also has a node 乙. If loading did not discard the copy, closing would write "c"
    // into the wrong workflow's node.
    load({ nodes: [node('乙')] });
    expect(view().isOpen).toBe(false);
    now().close();
    expect(nodeNow('乙')).toEqual(node('乙'));
    now().open('沒有');
    expect({ openName: now().openName, apply: now().apply() }).toEqual({ openName: null, apply: null });
  });
});
