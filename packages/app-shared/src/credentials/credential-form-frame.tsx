import {
  CREDENTIAL_MOVE_NONE,
  CREDENTIAL_MOVE_SECTIONS,
  CREDENTIAL_TABS,
  CREDENTIAL_TABS_LABEL,
} from '@velmora/core/credentials/credential-form-words';
import type { MoveQuestion } from '@velmora/core/permission/move-question';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useRef, useState, type KeyboardEvent, type ReactNode } from 'react';
import { MoveConfirm } from '../permission/move-confirm';
import { SaveButton } from '../question/save-button';

export interface CredentialFormFrameProps {
  title: string;
  saving: boolean;
  /** The error message, or an empty string. */
  error: string;
  /** A question that must be answered before the save continues. */
  move: MoveQuestion | null;
  saveDisabled?: boolean;
  /** True if the form has unsaved changes. The person is then asked before they leave. */
  unsaved: boolean;
  basic: ReactNode;
  permission: ReactNode;
  onClose(): void;
  onSubmit(): void;
  onMoveConfirm(): void;
  onMoveCancel(): void;
}

/** The tabs 基本 and 權限 with one 儲存 button, for everything in the list of credentials. */
export function CredentialFormFrame(props: CredentialFormFrameProps) {
  const { title, saving, error, move, saveDisabled = false, unsaved, basic, permission } = props;
  const { onClose, onSubmit, onMoveConfirm, onMoveCancel } = props;
  const [tab, setTab] = useState<(typeof CREDENTIAL_TABS)[number]['value']>('basic');
  const saveButton = useRef<HTMLButtonElement>(null);

  // This is not a `form` element, because in one, the first press on a field after another 種類 was picked does not reach
  // the field.
  function saveOnEnter({ key, target, nativeEvent }: KeyboardEvent): void {
    if (key !== 'Enter' || nativeEvent.isComposing) return;
    if (target instanceof HTMLInputElement) saveButton.current?.click();
  }

  return (
    <ModalShell
      title={title}
      unsaved={unsaved}
      onClose={onClose}
      saving={saving}
      widthClass="max-w-2xl"
      // The height is fixed, so that the tabs stay under the pointer while their content changes.
      bodyClass="h-[32rem] px-4 pt-1 pb-4"
      footer={
        <>
          {error && (
            <StatusText tone="error" size="xs" role="alert" className="mr-auto" data-test="credential-error">
              {error}
            </StatusText>
          )}
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          <SaveButton
            ref={saveButton}
            saving={saving}
            disabled={saveDisabled}
            data-test="credential-save"
            onClick={onSubmit}
          />
        </>
      }
    >
      <TabRail
        label={CREDENTIAL_TABS_LABEL}
        testPrefix="credential"
        tabs={CREDENTIAL_TABS}
        value={tab}
        onValueChange={setTab}
      >
        <div className="pt-4">
          <TabRailPanel value="basic" forceMount>
            <div onKeyDown={saveOnEnter}>{basic}</div>
          </TabRailPanel>
          <TabRailPanel value="permission" forceMount>
            {permission}
          </TabRailPanel>
        </div>
      </TabRail>
      {move && (
        <MoveConfirm
          question={move}
          sections={CREDENTIAL_MOVE_SECTIONS}
          none={CREDENTIAL_MOVE_NONE}
          onCancel={onMoveCancel}
          onConfirm={onMoveConfirm}
        />
      )}
    </ModalShell>
  );
}
