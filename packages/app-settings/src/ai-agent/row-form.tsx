import { ExecutorMoveConfirm } from '@velmora/app-shared/permission/executor-move-confirm';
import { FormPermissionPane } from '@velmora/app-shared/permission/form-permission-pane';
import type { PanedTab, PaneOf } from '@velmora/core/ai-agent/settings-panes';
import type { RailTab } from '@velmora/core/ai-agent/settings/lists/rail-tabs';
import type { NoneWords } from '@velmora/core/async/read';
import type { RowFormFlow } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import { boxOfTyping } from '@velmora/core/web/keyboard/current-typing';
import { offerLateResult } from '@velmora/core/workspace/late-result';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormRail, FormRailPane } from '@velmora/ui/tabs/form-rail';
import { useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';
import { SavedNote } from '../tabs-contents/save-row';

export interface RowFormProps<List extends PanedTab> {
  form: RowFormFlow<List>;
  /** The id of the form is "{testPrefix}-form", for a submit button outside of it. */
  testPrefix: string;
  railLabel: string;
  tabs: readonly RailTab<PaneOf<List>>[];
  /** The default is the message of a failed save, or of a failed read of a new row's 權限. */
  error?: string;
  /** The text for an empty list in 權限. */
  emptyNote: NoneWords;
  /** Shown in 權限, below the list. */
  underPermissions?: ReactNode;
  /** The row with 儲存 below the content. A read-only form has none. */
  footer?: ReactNode;
  /** The content of the open tab, unless that is 權限. */
  children: ReactNode;
}

/** The form of a settings row: its tabs, the error message, the content and the question before a move. */
export function RowForm<List extends PanedTab>({
  form,
  testPrefix,
  railLabel,
  tabs,
  error = form.failure?.line ?? form.readFailure,
  emptyNote,
  underPermissions,
  footer,
  children,
}: RowFormProps<List>) {
  const column = useRef<HTMLDivElement>(null);
  // Each tab opens at its top. This runs before the effects of the tab's content, which may scroll to an error.
  useLayoutEffect(() => {
    column.current?.scrollTo({ top: 0 });
  }, [form.shownPane]);
  // 儲存 may be a whole screen below the error message.
  useEffect(() => {
    if (!error) return;
    const show = () => column.current?.scrollTo({ top: 0 });
    if (boxOfTyping()) offerLateResult(show, { title: error, label: '查看' });
    else show();
  }, [error, form.failure]);

  return (
    <>
      <form
        id={`${testPrefix}-form`}
        data-test={`${testPrefix}-form`}
        className="flex min-h-0 flex-1 flex-col"
        onSubmit={(event) => {
          event.preventDefault();
          // React also sends the `submit` event of a form in a dialog that was opened from here.
          if (event.target === event.currentTarget) form.submit();
        }}
      >
        <FormRail
          value={form.shownPane}
          onValueChange={form.openPane}
          label={railLabel}
          testPrefix={`${testPrefix}-tab`}
          tabs={tabs.map((tab) => ({ ...tab, icon: <Icon name={tab.icon} />, count: tab.count ?? 0 }))}
        >
          <div
            ref={column}
            data-test={`${testPrefix}-form-scroll`}
            className="relative min-w-0 flex-1 overflow-y-auto"
          >
            <div className="@container mx-auto max-w-3xl space-y-5 p-4">
              {error && (
                <StatusText tone="error" role="alert" data-test={`${testPrefix}-form-error`}>
                  {error}
                </StatusText>
              )}
              {form.shownPane !== 'permission' && (
                <FormRailPane key={form.shownPane} value={form.shownPane}>
                  {children}
                </FormRailPane>
              )}
              {/* It stays mounted, so that a person who was picked but not added is still there after another pane. */}
              <FormRailPane value="permission" forceMount>
                {/* The list is read again after a save, which would discard an edit made meanwhile. */}
                <fieldset disabled={form.saving} className="min-w-0">
                  <FormPermissionPane
                    draft={form.permission.draft}
                    emptyNote={emptyNote}
                    testId={`${testPrefix}-permission-tab`}
                  />
                </fieldset>
                {underPermissions}
              </FormRailPane>
              {footer && !form.readonly && (
                <div className="flex items-center justify-end gap-3">
                  {form.isSaved && <SavedNote />}
                  {footer}
                </div>
              )}
            </div>
          </div>
        </FormRail>
      </form>
      {form.question && (
        <ExecutorMoveConfirm
          question={form.question}
          onConfirm={form.confirmMove}
          onCancel={form.cancelMove}
        />
      )}
    </>
  );
}
