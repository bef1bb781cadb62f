import type { FormPermissionSource, NewPermissionFields } from '../../../permission/form-permission-rules';
import type { DraftStatus } from '../../../permission/permission-draft';
import { PERMISSION_READ_FAILED } from '../../../permission/permission-words';

interface SubjectRow {
  id: string;
  can_edit: boolean;
  can_delete: boolean;
  permissions: string | null;
}

/**
 * What the panel beside a list shows. A new row has no id yet, so the address of its Grant List comes from the list.
 */
export type RowSubject<Row extends SubjectRow = SubjectRow> =
  | { kind: 'none' }
  | { kind: 'new'; permissions: string | null }
  | { kind: 'saved'; row: Row };

export const NEW_ROW_KEY = 'new';

export function rowSubject<Row extends SubjectRow>(
  row: Row | null | undefined,
  creating = false,
  newPermissions: string | null = null,
): RowSubject<Row> {
  if (row) return { kind: 'saved', row };
  return creating ? { kind: 'new', permissions: newPermissions } : { kind: 'none' };
}

/** The React key of the form, which starts anew when this changes. */
export function subjectKey(subject: RowSubject): string {
  if (subject.kind === 'saved') return subject.row.id;
  return subject.kind === 'new' ? NEW_ROW_KEY : 'none';
}

export function subjectRow<Row extends SubjectRow>(subject: RowSubject<Row>): Row | null {
  return subject.kind === 'saved' ? subject.row : null;
}

export function isSubjectReadonly(subject: RowSubject): boolean {
  return subject.kind !== 'new' && !subjectRow(subject)?.can_edit;
}

export function mayDeleteSubject(subject: RowSubject): boolean {
  return subjectRow(subject)?.can_delete ?? false;
}

export function subjectPermissionSource(subject: RowSubject, pane: string): FormPermissionSource {
  const paneShown = pane === 'permission';
  if (subject.kind === 'none') return { key: null, address: null, paneShown, eager: false };
  const { permissions } = subject.kind === 'new' ? subject : subject.row;
  return { key: subjectKey(subject), address: permissions, paneShown, eager: subject.kind === 'new' };
}

/** The first save sends the place and the whole Grant List, so it must wait until they have been read. */
export function waitsForPermissionRead(subject: RowSubject, newFields: NewPermissionFields | null): boolean {
  return subject.kind === 'new' && newFields === null;
}

/** The error beside the disabled button 儲存 of a new row. The pane 權限 shows this error by itself. */
export function permissionReadFailure(subject: RowSubject, pane: string, status: DraftStatus): string {
  return subject.kind === 'new' && pane !== 'permission' && status === 'failed' ? PERMISSION_READ_FAILED : '';
}
