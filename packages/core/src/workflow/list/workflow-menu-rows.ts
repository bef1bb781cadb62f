/*
 * Builds the rows of a workflow's menu from what the person may do and from the functions that the
 * caller provides. workflowMenuRows lists the possible rows in their final order, puts the
 * addresses of the triggers before the row for deleting, and then drops each row that is neither a
 * heading nor has a function. A caller hides an action by leaving out its function.
 */
import type { ActionMenuAct } from '../../form/action-menu-row';
import type { WorkflowRecord } from '../workflow-record';

type Webhook = WorkflowRecord['webhooks'][number];
export type FormAddress = WorkflowRecord['forms'][number];

export interface WorkflowMenuState {
  isOwner: boolean;
  /** Whether the person may open the permissions of the workflow. */
  hasPermissionsWindow: boolean;
  webhooks: readonly Webhook[];
  forms?: readonly FormAddress[];
  /** Whether the address in this row was just copied. */
  isCopied(key: string): boolean;
}

/** A row is only shown if there is a function for it. */
export interface WorkflowMenuHandlers {
  openOnWeb?(): void;
  openPermissions?(): void;
  openSettings?(): void;
  openVersions?(): void;
  duplicate?(): void;
  openExport?(): void;
  openImport?(): void;
  credentials?(): void;
  /**
   * The key is that of the clicked row. The caller can remember it, so that `isCopied` is true for
   * this row and its label changes.
   */
  copy?(address: string, key: string): void;
  openTestForm?(form: FormAddress): void;
  remove?(): void;
}

/**
 * A row before filtering. `run` is false if the person lacks the right, and undefined if the
 * caller provides no function.
 */
type OfferedRow = Omit<ActionMenuAct, 'run'> & { run?: (() => void) | false };

/** The rows of the menu 「更多」 for the open workflow. */
export function workflowMenuRows(state: WorkflowMenuState, on: WorkflowMenuHandlers): ActionMenuAct[] {
  const mayShare = state.hasPermissionsWindow;
  const rows: OfferedRow[] = [
    { key: 'web', icon: 'external', label: '在網頁版編輯', run: on.openOnWeb },
    { key: 'permissions', icon: 'share', label: '權限', run: mayShare && on.openPermissions },
    { key: 'settings', icon: 'gear', label: '工作流設定', run: on.openSettings },
    { key: 'versions', icon: 'history', label: '版本紀錄', run: on.openVersions },
    { key: 'duplicate', icon: 'copy', label: '建立複本', run: on.duplicate },
    { key: 'export', icon: 'download', label: '匯出 JSON', run: on.openExport },
    { key: 'import', icon: 'upload', label: '匯入 JSON', run: on.openImport },
    { key: 'credentials', icon: 'lock', label: '憑證', run: on.credentials },
    ...addressRows(state, on),
    { key: 'delete', icon: 'trash', label: '刪除', danger: true, run: state.isOwner && on.remove },
  ];
  // Headings pass without a function, so addressRows itself must leave them out when there is
  // nothing to show below them.
  return rows.filter((row): row is ActionMenuAct => Boolean(row.heading || row.run));
}

/** The addresses that start the workflow, with a heading for each trigger. */
function addressRows(
  { webhooks, forms = [], isCopied }: WorkflowMenuState,
  { copy, openTestForm }: WorkflowMenuHandlers,
): ActionMenuAct[] {
  // Without this check, the headings of the triggers would remain in the menu with no addresses to
  // copy.
  if (!copy) return [];
  const copyRow = (key: string, label: string, address: string): ActionMenuAct => ({
    key,
    icon: 'link',
    label: isCopied(key) ? '已複製' : label,
    keepsOpen: true,
    run: () => copy(address, key),
  });

  const ofWebhooks = webhooks.flatMap((hook) => [
    heading(`hook-${hook.id}`, `${hook.node_name}（${hook.method}）`),
    copyRow(`live-${hook.id}`, '複製正式網址', hook.live_url),
    copyRow(`test-${hook.id}`, '複製測試網址', hook.test_url),
  ]);
  // Without a function to open the test form, the forms are left out completely, including the
  // rows that copy their addresses.
  if (!openTestForm) return ofWebhooks;
  // The keys begin with "form-", so a form and a webhook with the same id 5 have the different
  // keys "form-live-5" and "live-5".
  const ofForms = forms.flatMap((form) => [
    heading(`form-${form.id}`, `${form.node_name}（表單）`),
    copyRow(`form-live-${form.id}`, '複製正式網址', form.live_url),
    copyRow(`form-test-${form.id}`, '複製測試網址', form.test_url),
    {
      key: `form-open-${form.id}`,
      icon: 'external',
      label: '開啟測試表單',
      run: () => openTestForm(form),
    } satisfies ActionMenuAct,
  ]);
  return [...ofWebhooks, ...ofForms];
}

const heading = (key: string, label: string): ActionMenuAct => ({ key, label, heading: true });
