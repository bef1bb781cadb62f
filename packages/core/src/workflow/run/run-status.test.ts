/*
 * Checks what is derived from the status of a run for display: whether it is still going or
 * parked, which button is shown, at which trigger a start begins and how long the work took. The
 * current time is passed in as a fixed value, so the results do not depend on the clock of the
 * machine.
 */
import { expect, it } from 'vitest';
import type { GraphNode } from '../graph/workflow-graph';
import type { NodeType } from '../node-form/node-type';
import { runButtonOf } from './run-button';
import { isRunGoing, isRunParked, showsStopButton } from './run-status';
import { workedTimeText } from './run-time-words';

it('distinguishes a run that waits from one that is about to continue', () => {
  // This is 10:00:00 at +08:00, so the two resume times below lie one second after and one second
  // before it.
  const now = Date.parse('2026-07-15T02:00:00Z');
  const parked = (status: string, at: string | null) => isRunParked({ status, resume_at: at }, now);
  expect(parked('waiting', null)).toBe(true);
  expect(parked('waiting', '2026-07-15T10:00:01+08:00')).toBe(true);
  expect(parked('waiting', '2026-07-15T09:59:59+08:00')).toBe(false);
  expect(parked('running', null)).toBe(false);
  expect(['queued', 'waiting', 'success'].map((status) => isRunGoing({ status }))).toEqual([
    true,
    true,
    false,
  ]);
});

it('keeps the button 「執行」 while a single node is waiting', () => {
  // This run is still going by `isRunGoing`; only the pair of `waiting` and `node` is exempt from
  // the stop button.
  expect(showsStopButton({ status: 'waiting', mode: 'node' })).toBe(false);
  expect(showsStopButton({ status: 'running', mode: 'node' })).toBe(true);
  expect(showsStopButton({ status: 'waiting', mode: 'manual' })).toBe(true);
  expect(showsStopButton({ status: 'failed', mode: 'manual' })).toBe(false);
});

it('starts from the manual trigger, from the only trigger, or from one that the person chooses', () => {
  // Each word becomes one node, with the whole word as its id and name. A suffix `-off` disables
  // the node and is cut from its type only.
  const buttonOf = (types: string, mayEdit = true) => {
    const nodes = types.split(' ').map((type): GraphNode => {
      const [name = '', off] = type.split('-');
      return { id: type, name: type, type: name, position: [0, 0], disabled: off === 'off' };
    });
    // A type without a definition gives undefined, and its node must then not count as a trigger.
    const typeOf = (name: string) =>
      name === 'unheard'
        ? undefined
        : ({ name, group: name === 'code' ? 'action' : 'trigger' } as Partial<NodeType> as NodeType);
    return runButtonOf({ nodes }, typeOf, mayEdit);
  };
  // The manual trigger wins although the webhook comes first. In the next case it is disabled,
  // which leaves the webhook as the only trigger.
  expect(buttonOf('webhook code manualTrigger')).toEqual({ kind: 'direct', triggerNode: 'manualTrigger' });
  expect(buttonOf('code webhook manualTrigger-off')).toEqual({ kind: 'direct', triggerNode: 'webhook' });
  expect(buttonOf('webhook form')).toEqual({ kind: 'pick', triggerNodes: ['webhook', 'form'] });
  expect(buttonOf('code unheard')).toEqual({ kind: 'none' });
  expect(buttonOf('manualTrigger', false)).toEqual({ kind: 'none' });
});

it('shows how long a run took or has been running', () => {
  const now = Date.parse('2026-07-15T02:01:05Z');
  // The default start applies only if the argument is left out; an explicit null stays null and
  // gives an empty text.
  const words = (status: string, finished: string | null, started: string | null = '2026-07-15T02:00:00Z') =>
    workedTimeText({ status, started_at: started, finished_at: finished }, now);
  // Tenths are cut, not rounded: 4290 ms gives floor(42.9) / 10 = 4.2. The waiting run has no end,
  // so it counts the 65 seconds up to `now`, while the cancelled one without an end stays empty.
  // The last run starts after `now`, and its negative time is raised to 0.
  expect([
    words('success', '2026-07-15T02:00:00.006Z'),
    words('failed', '2026-07-15T02:00:04.290Z'),
    words('success', '2026-07-15T03:02:00Z'),
    words('waiting', null),
    words('cancelled', null),
    words('queued', null, null),
    words('running', null, '2026-07-15T02:09:00Z'),
  ]).toEqual(['6 毫秒', '4.2 秒', '1 小時 02 分', '1 分 05 秒', '', '', '0 秒']);
});
