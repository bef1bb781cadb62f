import type { NodeType } from '@velmora/core/workflow/node-form/node-type';

const nodeType = (
  own: Pick<NodeType, 'name' | 'label' | 'group' | 'icon'> & Partial<NodeType>,
): NodeType => ({
  description: '',
  typeVersion: 1,
  fields: [],
  runnable: true,
  listed: true,
  inputs: 1,
  inputNames: [],
  dynamicInputs: false,
  outputs: [{}],
  outputNames: [],
  neverRetries: false,
  ...own,
});

/** The node types of this site, in the order in which it lists them. */
export const NODE_TYPES: readonly NodeType[] = [
  nodeType({
    name: 'manualTrigger',
    label: '手動觸發',
    description: '按下「執行」時開始。',
    group: 'trigger',
    icon: 'play',
  }),
  nodeType({
    name: 'stickyNote',
    label: '便利貼',
    group: 'core',
    icon: 'note',
    runnable: false,
    listed: false,
  }),
];
