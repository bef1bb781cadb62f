import {
  CREDENTIAL_FORM_PANES,
  CREDENTIAL_MOVE_NONE,
  CREDENTIAL_MOVE_SECTIONS,
  CREDENTIAL_PANE_TABS,
  CREDENTIAL_PANES_LABEL,
  type CredentialFormPane,
} from '@velmora/core/credentials/credential-form-words';
import type { MoveQuestion } from '@velmora/core/permission/move-question';
import { SAVE_LABEL, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { Button } from '@velmora/ui/button/button';
import { LockedWhileSaving } from '@velmora/ui/form/locked-while-saving';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useState, type KeyboardEvent, type ReactNode } from 'react';
import { MoveConfirm } from '../permission/move-confirm';

const TABS = CREDENTIAL_FORM_PANES.map((value) => ({ value, label: CREDENTIAL_PANE_TABS[value].label }));

export interface CredentialFormFrameProps {
  title: string;
  saving: boolean;
  /** Empty when there is none. */
  error: string;
  /** The question that the save waits on. */
  move: MoveQuestion | null;
  saveDisabled?: boolean;
  /** The form holds changes that would be lost if the person left, so they are asked first. */
  unsaved: boolean;
  basic: ReactNode;
  permission: ReactNode;
  onClose(): void;
  onSubmit(): void;
  onMoveConfirm(): void;
  onMoveCancel(): void;
}

/** 基本 and 權限 under one 儲存, for everything that stands in the list of credentials. */
export function CredentialFormFrame(props: CredentialFormFrameProps) {
  const { title, saving, error, move, saveDisabled = false, unsaved, basic, permission } = props;
  const { onClose, onSubmit, onMoveConfirm, onMoveCancel } = props;
  const [pane, setPane] = useState<CredentialFormPane>('basic');
  const isOff = saving || saveDisabled;

  // Not by a `form` element: in one, the first press into a box after another 種類 was picked does not reach the box.
  function saveOnEnter({ key, target, nativeEvent }: KeyboardEvent): void {
    if (key !== 'Enter' || nativeEvent.isComposing || isOff) return;
    if (target instanceof HTMLInputElement) onSubmit();
  }

  return (
    <ModalShell
      title={title}
      unsaved={unsaved}
      onClose={onClose}
      widthClass="max-w-2xl"
      // Of one height, so that the tabs stay under the pointer while the panes change.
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
          <Button disabled={isOff} data-test="credential-save" onClick={onSubmit}>
            {saving ? SAVING_LABEL : SAVE_LABEL}
          </Button>
        </>
      }
    >
      <TabRail
        label={CREDENTIAL_PANES_LABEL}
        testPrefix="credential"
        tabs={TABS}
        value={pane}
        onValueChange={setPane}
      >
        <LockedWhileSaving saving={saving} className="pt-4">
          <TabRailPanel value="basic" forceMount>
            <div onKeyDown={saveOnEnter}>{basic}</div>
          </TabRailPanel>
          <TabRailPanel value="permission" forceMount>
            {permission}
          </TabRailPanel>
        </LockedWhileSaving>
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
