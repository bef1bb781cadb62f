/*
 * Checks how the results of a node's Expressions follow its edits, with requests and time both
 * moved by hand. For a node that is not a trigger, its input items are read first, and the results
 * are requested once 300 ms have passed without a change. Requests are answered by their position
 * in the order of sending, so each test depends on how many reads its earlier steps cause.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, it } from 'vitest';
import { createFieldPreviews, type FollowedNode } from './field-previews';

/**
 * 甲 is the followed node and 乙 another one, so a request body shows whether the node's own pins
 * were included.
 */
const PINS = { 甲: [1], 乙: [2] };

function open() {
  const { http, requests } = handHttp();
  const timers = createHandTimers();
  const previews = createFieldPreviews({ http, timers });
  // Kept between calls, so `follow` takes only what changes and still passes on a complete node.
  let node: FollowedNode = {
    workflowId: 'w',
    nodeName: '甲',
    nodeType: 'mail',
    isTrigger: false,
    values: {},
    pinData: PINS,
    saved: null,
    endedRun: null,
  };
  return {
    timers,
    state: () => previews.getState(),
    follow(changes: Partial<FollowedNode>) {
      node = { ...node, ...changes };
      previews.getState().follow(node);
    },
    requests,
    // The last part of the path tells the two kinds of request apart: `node-input` and
    // `node-preview`.
    asked: () => requests.calls.map(({ args }) => args[0].split('/').at(-1)),
    bodyOf: (index: number) => requests.at(index).args[1]?.json,
  };
}

const answer = (values: object, errors = {}) => ({ data: { values, errors } });
/**
 * Gives each item its own entry in `files`, at the same index.
 */
const input = (...items: object[]) => ({ data: { items, files: items.map(() => ({ 附件: { id: 'f' } })) } });

describe("the results of the Expressions in a node's fields", () => {
  it('are requested after a pause in the typing, with the first real item and the pinned data of other nodes', async () => {
    const { follow, requests, timers, asked, bodyOf, state } = open();
    follow({ values: { to: '={{ $json.a }}' } });
    await timers.pass(1000);
    // The pause is long over, but the results are not requested while the input is still being
    // read.
    expect([asked(), state().loading]).toEqual([['node-input'], true]);
    // The read of the input gets all pins, including those of 甲 itself.
    expect(bodyOf(0)).toEqual({ node_name: '甲', pin_data: PINS });

    await requests.at(0).answer(input({ a: 1 }, { a: 2 }));
    await timers.pass(299);
    // Restarts the pause after 299 ms. Another 299 ms pass without a request, and the next single
    // millisecond completes the 300.
    follow({ values: { to: '={{ $json.a }}!' } });
    await timers.pass(299);
    expect(asked()).toHaveLength(1);
    await timers.pass(1);
    // Only the first of the two items is sent, with its files, and the pins of 甲 are left out.
    expect(bodyOf(1)).toEqual({
      node_name: '甲',
      node_type: 'mail',
      fields: { to: '={{ $json.a }}!' },
      item: { a: 1 },
      binary: { 附件: { id: 'f' } },
      pin_data: { 乙: [2] },
    });
    await requests.at(1).answer(answer({ to: '1!' }));
    expect(state()).toMatchObject({ values: { to: '1!' }, loading: false });

    // A new object with equal values is no change, so no request follows.
    follow({ values: { to: '={{ $json.a }}!' } });
    await timers.pass(1000);
    expect(asked()).toHaveLength(2);
    // Pins are compared by identity, so even an equal copy causes another request.
    follow({ pinData: { ...PINS } });
    await timers.pass(300);
    expect(asked()).toHaveLength(3);
  });

  it('only the newest response is used, and no field shows an error if a request fails', async () => {
    const { follow, requests, timers, state } = open();
    // A trigger has no input to read, so request 0 is already the one for the results.
    follow({ isTrigger: true, values: { to: '=1' } });
    await timers.pass(300);
    follow({ values: { to: '=2' } });
    await timers.pass(300);
    // The answers arrive in reverse order. The late one for `=1` must not replace the 2.
    await requests.at(1).answer(answer({ to: 2 }, { cc: '壞了' }));
    await requests.at(0).answer(answer({ to: 1 }));
    expect(state()).toMatchObject({ values: { to: 2 }, errors: { cc: '壞了' } });

    follow({ values: { to: '=3' } });
    await timers.pass(300);
    await requests.at(2).fail(new HttpError(500, ''));
    // After a failure the last values stay, but the old error of `cc` is removed.
    expect(state()).toMatchObject({ values: { to: 2 }, errors: {}, loading: false });

    // Without the leading `=` the text is no Expression, so the results are dropped and nothing is
    // requested.
    follow({ values: { to: '3' } });
    await timers.pass(1000);
    expect(state().values).toEqual({});
    expect(requests.calls).toHaveLength(3);
  });

  it('reads the input again after a save, because the site does not know a new node before', async () => {
    const { follow, requests, timers, state, bodyOf } = open();
    follow({ values: { to: '=1' } });
    await requests.at(0).answer(input());
    await timers.pass(300);
    await requests.at(1).answer(answer({ to: 1 }));
    // A new `saved` object makes the input be read again, as request 2. The old results stay
    // visible meanwhile.
    follow({ saved: {} });
    expect(state().values).toEqual({ to: 1 });
    await requests.at(2).answer(input({ a: 1 }));
    await timers.pass(300);
    expect(bodyOf(3)).toMatchObject({ item: { a: 1 } });
  });

  it('tells an input that could not be read from an empty one', async () => {
    const { follow, requests, state } = open();
    follow({ values: { to: '=1' } });
    expect(state().isInputRead).toBe(false);
    await requests.at(0).fail(new HttpError(500, ''));
    // The list is empty here and also after the successful read below, so only `isInputRead`
    // separates the two cases.
    expect(state()).toMatchObject({ items: [], isInputRead: false, loading: false });
    follow({ saved: {} });
    await requests.at(1).answer(input());
    expect(state()).toMatchObject({ items: [], isInputRead: true });
  });

  it('never evaluates a node with the items of another one', async () => {
    const { follow, requests, timers, state, asked, bodyOf } = open();
    follow({ values: { to: '=1' } });
    await requests.at(0).answer(input({ a: 1 }));
    await timers.pass(300);
    await requests.at(1).answer(answer({ to: 1 }));

    follow({ nodeName: '乙' });
    // Everything of 甲 is cleared in the same step as the switch, before any answer for 乙.
    expect(state()).toMatchObject({ items: [], files: [], values: {}, loading: true });
    follow({ nodeName: '觸發', isTrigger: true });
    // This answers the read for 乙 after the switch to 觸發. Its item must not reach the next
    // request, which therefore carries an empty one.
    await requests.at(2).answer(input({ a: 2 }));
    await timers.pass(300);
    expect(asked()).toEqual(['node-input', 'node-preview', 'node-input', 'node-preview']);
    expect(bodyOf(3)).toMatchObject({ node_name: '觸發', item: {} });

    state().dispose();
    // The request was still running at `dispose`, so its answer is ignored.
    await requests.at(3).answer(answer({ to: 4 }));
    expect(state()).toMatchObject({ values: {}, loading: false });
  });
});
