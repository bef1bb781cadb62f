import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { PAGE_UPDATED, pageChannelName } from '@velmora/core/document/page-channel';
import { BODY_WRITTEN } from '@velmora/core/web/collab/body-writers';
import { channelOf, RUN_EVENTS, runEventShapes } from '@velmora/core/workflow/run/run-channel';
import { personalChannelName } from '@velmora/core/workspace/personal-channel';
import { shapeWords } from './shape-words';

export interface LiveChannel {
  name: string;
  isPresence?: boolean;
  /** Whether this program has introduced the name, so that an older site may use another. */
  isChosen?: boolean;
  /** The file in `packages` that names it. */
  file: string;
  whoJoins: string;
  events: [event: string, data: string][];
}

const ANY_NAME = 'any name';
const WRITTEN = '{writer: {kind, id, name}, last_block: number}';
const CARETS = '{update: [number]}, sent from window to window';

/** The channels of the live socket, with the events that the program understands. */
export const LIVE_CHANNELS: LiveChannel[] = [
  {
    name: personalChannelName(':person'),
    file: 'core/src/workspace/personal-channel.ts',
    whoJoins: 'that person alone',
    events: [
      [ANY_NAME, '{computer_key}: a request waits for this computer'],
      [
        `${ANY_NAME} with "cancel", "abort" or "stop"`,
        'an id of such a request, under any key: it is stopped',
      ],
      [
        ANY_NAME,
        '{id, dataset_view_id, done: number, total: number, report?: {title, body}}: a bulk change goes on or ends',
      ],
      [ANY_NAME, 'anything else: the notifications have changed'],
    ],
  },
  {
    name: tableChannelName(':table'),
    file: 'core/src/custom-table/table/table-channel.ts',
    isChosen: true,
    whoJoins: 'everybody who may open the table',
    events: [
      [ANY_NAME, '{succeeded: yes/no}: an import has ended'],
      [ANY_NAME, '{id}: a bulk change has ended'],
      [ANY_NAME, 'anything else: permissions have changed'],
    ],
  },
  {
    name: rowChannelName(':row'),
    file: 'core/src/custom-data/row/row-channel.ts',
    isPresence: true,
    whoJoins: 'everybody who may open the row',
    events: [
      [ROW_CHANNEL_EVENTS.updated, '{payload}: a Yjs update of the body, in base64'],
      [ROW_CHANNEL_EVENTS.touched, '{parts: [text]}: the row has changed'],
      [ROW_CHANNEL_EVENTS.written, `${WRITTEN}: an agent or a workflow has written into the body`],
      ['client-awareness', CARETS],
    ],
  },
  {
    name: pageChannelName(':page'),
    file: 'core/src/document/page-channel.ts',
    isPresence: true,
    whoJoins: 'everybody who may open the page',
    events: [
      [PAGE_UPDATED, '{payload}: a Yjs update of the body, in base64'],
      [BODY_WRITTEN, `${WRITTEN}: an agent or a workflow has written into the body`],
      ['client-awareness', CARETS],
    ],
  },
  {
    name: channelOf(':run'),
    file: 'core/src/workflow/run/run-channel.ts',
    isChosen: true,
    whoJoins: 'everybody who may see the run of the workflow',
    events: [
      [RUN_EVENTS.started, shapeWords(runEventShapes.started)],
      [RUN_EVENTS.nodeStarted, shapeWords(runEventShapes.node, { onlyRequired: true })],
      [RUN_EVENTS.node, 'the same, when the node has ended or waits'],
      [RUN_EVENTS.nodeItems, shapeWords(runEventShapes.nodeItems, { onlyRequired: true })],
      [RUN_EVENTS.finished, shapeWords(runEventShapes.finished, { onlyRequired: true })],
    ],
  },
];
