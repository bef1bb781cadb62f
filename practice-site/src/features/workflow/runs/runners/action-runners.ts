/*
 * Makes mails or a file out of the items of a workflow node, and lists the runners for the node
 * types that do such work. A runner works out the settings of its node first, then returns one
 * list of items for each output. Settings that cannot be used throw a `NodeFailure`, which
 * `runTurn` turns into another try or a failed pass.
 */
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { switchIsOn } from '@velmora/core/workflow/node-form/field-values';
import { AI_ASSIGNMENT } from '@velmora/core/workflow/run/run-assignment';
import { landscapePng } from '../../../asset/sample-files';
import { csvFile } from '../../../custom-data/transfer/csv-file';
import { AI_REPLY, TABLE_ROWS } from '../../node-types/action-types';
import { usableCredential } from '../../usable-credentials';
import { NodeFailure, type NodeRunner } from '../node-work';
import { aiAssignment, aiReply } from './ai-runner';
import { httpRequest } from './http-runner';
import { tableRows } from './table-runner';

const sendMail: NodeRunner = async ({ site, workflow, items, workedOut }) => {
  const values = await workedOut();
  // All mails are made before anything is returned, so one bad receiver or mailbox fails the node
  // for all items.
  const mails = values.map(({ account, to, subject, text, toMembers }) => {
    const from = usableCredential(site, workflow.id, account);
    if (from?.type !== 'mail') throw new NodeFailure('請選擇寄件信箱。');
    const members = switchIsOn(toMembers)
      ? site.tables.projectMembers.where({ projectId: workflow.projectId ?? '' })
      : [];
    // "A, B;" splits into three pieces, of which the last is empty and is filtered out. A
    // separator at the end does no harm.
    const receivers = [
      ...cellText(to).split(/[,;、]/),
      ...members.map(({ personId }) => site.tables.people.get(personId)!.email),
    ]
      .map((address) => address.trim())
      .filter(Boolean);
    if (receivers.length === 0 || !receivers.every((address) => /^[^\s@]+@[^\s@]+$/.test(address)))
      throw new NodeFailure(`「${cellText(to)}」不是電子郵件地址。`);
    return { from: from.name, to: receivers, subject: cellText(subject), text: cellText(text) };
  });
  return [items.map((item, at) => ({ json: { ...mails[at] }, from: item }))];
};

/**
 * Settings are worked out once, because all items together go into one file. The item that comes
 * out names the first input item as its origin.
 */
const makeFile: NodeRunner = async ({ items, workedOutOnce, keepFile }) => {
  const { format, fileName, text, fileKey } = await workedOutOnce();
  const name = (extension: string) => `${cellText(fileName).trim() || '檔案'}.${extension}`;
  const rows = items.map(({ json }) => json);
  // Each entry is a function, so that no file is kept until the format is known and `file()` is
  // called below.
  const file = {
    csv: () => keepFile(csvOf(rows), { name: name('csv'), type: 'text/csv' }),
    json: () => keepFile(JSON.stringify(rows, null, 2), { name: name('json'), type: 'application/json' }),
    text: () => keepFile(cellText(text), { name: name('txt'), type: 'text/plain' }),
    picture: () =>
      keepFile(landscapePng([190, 220, 210], [46, 104, 72], rows.length), {
        name: name('png'),
        type: 'image/png',
      }),
  }[cellText(format) as 'csv' | 'json' | 'text' | 'picture'];
  if (!file) throw new NodeFailure('不認識這種檔案格式。');
  const key = cellText(fileKey).trim() || 'data';
  return [[{ json: { 筆數: rows.length }, binary: { [key]: file() }, from: items[0] }]];
};

/**
 * The columns are the keys of all rows in the order in which they first appear: `{ a: 1 }` and `{
 * b: 2, a: 3 }` give a, b. A row that is not a record still takes a line, so lines and items stay
 * equal in number.
 */
function csvOf(rows: readonly unknown[]): string {
  const maps = rows.map((row) => (isPlainRecord(row) ? row : {}));
  const columns = [...new Set(maps.flatMap((map) => Object.keys(map)))];
  return csvFile(
    columns,
    maps.map((map) => columns.map((column) => cellText(map[column]))),
  );
}

/** The runners of nodes that do the actual work, such as writing rows or sending mails. */
export const ACTION_RUNNERS: Readonly<Record<string, NodeRunner>> = {
  [TABLE_ROWS]: tableRows,
  [AI_ASSIGNMENT]: aiAssignment,
  [AI_REPLY]: aiReply,
  httpRequest,
  sendMail,
  makeFile,
};
