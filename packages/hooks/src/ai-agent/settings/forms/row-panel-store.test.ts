/*
 * Tests how a row panel and the draft stores of its forms behave when responses arrive late, fail
 * or belong to a form that is no longer shown. Each test opens forms on one panel, starts requests
 * that stay pending, and then answers or fails them in a chosen order. The results are checked in
 * the state of the form, in the state of the panel and in the ordered list of reports.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { NoResponseError } from '@velmora/core/http/request-failures';
import { mcpServerFieldsOf } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import type {
  McpServer,
  McpServerSavePayload,
  NewMcpServerPayload,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { HttpError } from '@velmora/core/http/http-client';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, onTestFinished, test } from 'vitest';
import { createMcpServerDraftStore, type McpServerTypes } from '../mcp-server-draft-store';
import { createRowPanelStore, isSaving, savedCountOf, type PanelReports } from './row-panel-store';

/**
 * The tests rely on these defaults: going back to timeout 30 or to the url made from the id means
 * going back to the saved value.
 */
const server = (id: string, more: Partial<McpServer> = {}): McpServer => ({
  id,
  name: id,
  enabled: true,
  timeout: 30,
  tool_name_prefix: true,
  url: `https://${id}.test`,
  headers: null,
  has_token: false,
  can_edit: true,
  can_delete: true,
  permissions: null,
  project: null,
  reader_is_member: false,
  is_mine: true,
  ...more,
});

/**
 * The requests stay pending until a test settles them with `at(n)`, where n counts the calls of
 * that kind from 0 within one test.
 */
function openPanel() {
  const create = handCalls<[NewMcpServerPayload], McpServer>();
  const update = handCalls<[string, McpServerSavePayload], McpServer>();
  const remove = handCalls<[string], void>();
  const heard: string[] = [];
  const reports: PanelReports<McpServer> = {
    // 'open' marks a report that carries a `press`, and 'list' one without it, as for a restored
    // row.
    saved: (row, press) => heard.push(`${press ? 'open' : 'list'} ${row.id}`),
    deleted: (id) => heard.push(`deleted ${id}`),
    permissionsChanged: () => heard.push('permissions'),
    mayDiffer: () => heard.push('look again'),
  };
  const panel = createRowPanelStore<McpServerTypes>({ create, update, remove, nameOf: ({ name }) => name });
  // Failure lines that no form can show any more are added to the same list, so their order among
  // the reports is checked too.
  onTestFinished(pageUnsavedWork.onLostWords((words, line) => void heard.push(`${line}${words}`)));

  let hide = () => {};
  function open(row: McpServer | null) {
    const store = createMcpServerDraftStore(row);
    // One form is shown at a time. Hiding the old one leaves its requests pending, which is what
    // the tests of late responses need.
    hide();
    hide = panel.getState().show(store);
    const { submitCreate, submitUpdate } = panel.getState();
    return {
      now: store.getState,
      edit: store.getState().edit,
      saving: () => isSaving(panel.getState(), store),
      // Create or update is decided by the row the form was opened with, and stays so after a new
      // row has been saved.
      save: (extra: Partial<NewMcpServerPayload> = {}) =>
        (row ? submitUpdate : submitCreate)(
          { ...mcpServerFieldsOf(store.getState().boxes), ...extra },
          reports,
        ),
    };
  }
  return { panel, open, create, update, remove, heard, reports };
}

// The name ' a ' equals the saved 'a' once trimmed, so it is not sent. The timeout '5' is sent as
// a number, and `grants` from `extra` is added although it belongs to no box.
test('only the changes made in this form are saved, so that the changes of other windows are kept', () => {
  const { edit, prepareSave } = createMcpServerDraftStore(server('a', { enabled: true })).getState();
  edit({ name: ' a ', timeout: '5', token: 'new' });
  const step = prepareSave({ readonly: false, saving: false, extra: { grants: [] } });
  expect(step).toEqual({ kind: 'send', payload: { timeout: 5, token: 'new', grants: [] } });
});

test('after a save, the sent fields count as saved, and those changed since do not', async () => {
  const { open, update, heard } = openPanel();
  const form = open(server('a'));
  form.edit({ name: ' sent ', token: 'secret', timeout: '5' });
  void form.save({ place: 'other' });
  // The first save is still pending, so the second is turned away.
  expect(await form.save()).toBe('not-sent');
  // 30 was the saved timeout before this save, but 5 has been sent. Once 5 is saved, 30 is a new
  // change and has to survive the response.
  form.edit({ url: 'https://typed.test', timeout: '30' });

  const row = server('a', { name: 'sent', timeout: 5 });
  await update.at(0).answer(row);
  form.now().follow(row);
  expect(form.now().boxes).toMatchObject({
    name: 'sent',
    token: '',
    url: 'https://typed.test',
    timeout: '30',
  });
  expect(form.now().isUnsaved(false)).toBe(true);
  expect(heard).toEqual(['open a', 'permissions']);

  // With url and timeout equal to the saved row, nothing is left unsaved, so the token that was
  // sent no longer counts as a change either.
  form.edit({ url: 'https://a.test', timeout: '5' });
  expect(form.now().isUnsaved(false)).toBe(false);
});

test('the response for one row never changes the form of another', async () => {
  const { panel, open, update, remove, heard, reports } = openPanel();
  void open(server('saved')).save();
  void open(server('lost')).save();
  open(server('deleted'));
  void panel.getState().confirmDelete(reports);
  const form = open(server('b'));
  form.edit({ url: 'https://typed.test', token: 'secret' });
  // The state object is kept to compare it by identity below: even an update that wrote equal
  // values into this form would fail the test.
  const typed = form.now();
  expect(form.saving()).toBe(false);

  await update.at(0).answer(server('saved'));
  await update.at(1).fail(new NoResponseError());
  await remove.at(0).answer();
  panel.getState().restoring(reports)(server('restored'));
  expect(form.now()).toBe(typed);
  expect(savedCountOf(panel.getState(), 'b')).toBe(0);
  // The site may have saved the row "lost", so the list is read again.
  expect(heard).toEqual([
    'open saved',
    'look again',
    `「lost」${NO_RESPONSE_WORDS}`,
    'deleted deleted',
    'list restored',
  ]);
});

test('a restored row fills its form, except for what was typed while the row was read', () => {
  const { panel, open, reports } = openPanel();
  const form = open(server('a'));
  form.edit({ timeout: '5' });
  // Marks the moment the read begins. The timeout '5' was typed before it and gives way to 60,
  // while the url typed after it stays.
  const showRestored = panel.getState().restoring(reports);
  form.edit({ url: 'https://typed.test' });
  showRestored(server('a', { name: 'old', timeout: 60 }));
  expect(form.now().boxes).toMatchObject({ name: 'old', timeout: '60', url: 'https://typed.test' });
});

test('a save whose response was lost counts as saved if the list contains the typed values', async () => {
  const { open, update } = openPanel();
  const form = open(server('a'));
  form.edit({ name: 'typed' });
  void form.save();
  await update.at(0).fail();
  // The name in this row is still 'a', not 'typed', so the failure stays. The next row contains
  // the typed name, which clears the failure and leaves nothing unsaved.
  form.now().follow(server('a', { timeout: 9 }));
  expect(form.now().failure?.line).toBe('儲存失敗');
  form.now().follow(server('a', { name: 'typed' }));
  expect([form.now().failure, form.now().isUnsaved(false)]).toEqual([null, false]);
});

test('a row that is opened again during its save gets the saved values, without losing typed ones', async () => {
  const { panel, open, update } = openPanel();
  void open(server('a')).save();
  const again = open(server('a'));
  again.edit({ timeout: '9' });
  // The save was started from an earlier store, so a pending save is matched by row and not by
  // form.
  expect(again.saving()).toBe(true);

  const row = server('a', { name: 'saved' });
  await update.at(0).answer(row);
  again.now().follow(row);
  expect(again.now().boxes).toMatchObject({ name: 'saved', timeout: '9' });
  expect([again.saving(), savedCountOf(panel.getState(), 'a')]).toEqual([false, 1]);
});

test('the form of a new row becomes that of the saved row, and keeps what was typed meanwhile', async () => {
  const { panel, open, create, heard } = openPanel();
  const form = open(null);
  form.edit({ name: 'made', token: 'secret' });
  void form.save();
  form.edit({ timeout: '9' });
  await create.at(0).answer(server('made'));

  expect(heard).toEqual(['open made']);
  // The form takes on the new row from the response alone, without `follow`. The token that was
  // sent is emptied, and the timeout typed during the request stays as an unsaved change.
  expect(form.now()).toMatchObject({ rowId: 'made', boxes: { timeout: '9', token: '' } });
  expect([form.now().isUnsaved(false), panel.getState().madeId]).toEqual([true, 'made']);
  // This form still calls `submitCreate`. It is refused now that the row exists, so a second press
  // cannot create the row twice.
  expect(await form.save()).toBe('not-sent');
});

test('no late response restores a deleted row, and a late refusal to save it is not shown', async () => {
  const { panel, open, update, remove, heard, reports } = openPanel();
  void open(server('a')).save();
  void panel.getState().confirmDelete(reports);
  await remove.at(0).answer();
  await update.at(0).answer(server('a'));
  panel.getState().restoring(reports)(server('a'));
  // Neither the late save nor the restored row is reported, because either report would put the
  // deleted row back into the list.
  expect(heard).toEqual(['deleted a']);

  void open(server('b')).save();
  const deletion = panel.getState().confirmDelete(reports);
  await remove.at(1).answer();
  // A 404 is expected for a row that was just deleted here, so it causes neither a failure line
  // nor another read of the list.
  await update.at(1).fail(new HttpError(404, ''));
  expect(await deletion).toBe('done');
  expect(heard.slice(1)).toEqual(['deleted b']);
});

test('the first save of a new row does not close a second new form', async () => {
  const { open, create, heard } = openPanel();
  void open(null).save();
  // Neither form has a row id, so pending creates have to be told apart by form. The response then
  // comes without a `press`, and the row is only added to the list.
  expect(open(null).saving()).toBe(false);
  await create.at(0).answer(server('made'));
  expect(heard).toEqual(['list made']);
});

// Otherwise the question asked about row a would stay open over row b, and a confirmation would
// concern the wrong row.
test('the question about a delete closes together with its form', () => {
  const { panel, open } = openPanel();
  open(server('a'));
  panel.getState().askDelete();
  open(server('b'));
  expect(panel.getState().deleteAsked).toBe(false);
});

test('after a save of a row that was deleted elsewhere, the list is read again', async () => {
  const { open, update, heard } = openPanel();
  const form = open(server('a'));
  const saved = form.save();
  // No delete was made in this panel, so the 404 shows that the list is out of date.
  await update.at(0).fail(new HttpError(404, 'Not Found', { message: 'Not Found' }));
  expect([await saved, heard]).toEqual(['refused', ['look again']]);
});
