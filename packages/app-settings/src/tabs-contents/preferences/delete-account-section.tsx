/*
 * Shows what deleting the account would end and asks for the typed email before it happens. The
 * state of the question comes from useAccountDeletion and is shared: the button in DeletionFacts
 * opens it, and DeletionQuestion types, confirms or cancels. A successful deletion is followed by
 * a sign-out.
 */
import { readOf } from '@velmora/core/async/read';
import {
  type AccountDeletionInfo,
  DELETE_ACCOUNT_CONFIRM_LABEL,
  DELETE_ACCOUNT_LABEL,
  DELETE_ACCOUNT_LOAD_FAILED,
  DELETE_ACCOUNT_WARNING,
  deleteAccountTypeLine,
  deleteEmailMatches,
} from '@velmora/core/settings/account/account-deletion';
import { maySignOut } from '@velmora/core/web/leave/may-sign-out';
import type { DeletionQuestion as Question } from '@velmora/hooks/settings/deletion-question';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useAccountDeletion } from '@velmora/hooks/settings/account/use-account-deletion';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useId } from 'react';
import { DividedSection } from './divided-section';

const PAID_PLAN_ENDS = '你的付費方案會立刻結束，剩下的天數不會退費，儲存的卡片也會刪除。';
const APP_STORE_RENEWS =
  '你的 App Store 訂閱不會因為刪除帳號而停止：Apple 會繼續向你的 Apple 帳號收費，直到你在 App Store 取消。請先取消訂閱，再刪除帳號。';
const LEAVE_PROJECTS_FIRST = '你還在下面的專案裡。請先在「專案」分頁離開每一個專案，才能刪除帳號：';

/**
 * The dialog needs the email from the loaded info, so neither the button nor the question exists
 * before that.
 */
export function DeleteAccountSection() {
  const { info, question } = useAccountDeletion();
  const read = readOf(info, () => DELETE_ACCOUNT_LOAD_FAILED);

  return (
    <DividedSection title={DELETE_ACCOUNT_LABEL} note={DELETE_ACCOUNT_WARNING}>
      {read.state === 'loaded' ? (
        <>
          <DeletionFacts info={read.value} onDelete={question.openDelete} />
          <DeletionQuestion email={read.value.email} question={question} />
        </>
      ) : (
        <NotRead read={read} reading={<Skeleton rows={1} />} />
      )}
    </DividedSection>
  );
}

function DeletionFacts({ info, onDelete }: { info: AccountDeletionInfo; onDelete(): void }) {
  // One remaining project is enough to disable the button, and the list names the projects to
  // leave. The two warnings about payments do not disable it.
  const isInProjects = info.projects.length > 0;

  return (
    <>
      {info.has_paid_plan && <StatusText tone="warning">{PAID_PLAN_ENDS}</StatusText>}
      {info.app_store_renews && <StatusText tone="warning">{APP_STORE_RENEWS}</StatusText>}
      {isInProjects && (
        <div className="space-y-1">
          <p>{LEAVE_PROJECTS_FIRST}</p>
          <ul className="list-disc pl-5">
            {info.projects.map(({ id, name }) => (
              <li key={id}>{name}</li>
            ))}
          </ul>
        </div>
      )}
      <Button variant="danger-outline" disabled={isInProjects} onClick={onDelete}>
        {DELETE_ACCOUNT_LABEL}
      </Button>
    </>
  );
}

/**
 * The confirm button stays disabled until deleteEmailMatches accepts the typed text for this
 * email.
 */
function DeletionQuestion({ email, question }: { email: string; question: Question }) {
  // Connects the instruction to the input as its accessible name, since the input has no label of
  // its own.
  const lineId = useId();
  const services = useWorkspaceServices();
  const askToConfirm = useAskToConfirm();

  /** Nobody can stay signed in to a deleted account, so the questions of a sign-out come first. */
  async function deleteAccount() {
    // This has to come before the deletion: a person who stops here, for example to keep unsaved
    // work, still has the account.
    if (!(await maySignOut(askToConfirm))) return;
    // Signs out only if the deletion succeeded; otherwise the person stays signed in and the
    // dialog can show question.error. The questions were already answered above, so this sign-out
    // does not ask them again.
    if (await question.confirm(email)) services?.signOutWithoutAsking?.();
  }

  return (
    <ConfirmDialog
      open={question.open}
      danger
      title={DELETE_ACCOUNT_LABEL}
      message={DELETE_ACCOUNT_WARNING}
      confirmLabel={DELETE_ACCOUNT_CONFIRM_LABEL}
      confirmDisabled={!deleteEmailMatches(question.typed, email)}
      busy={question.busy}
      error={question.error}
      onConfirm={() => void deleteAccount()}
      onCancel={question.cancel}
    >
      <div className="space-y-2">
        <StatusText id={lineId}>{deleteAccountTypeLine(email)}</StatusText>
        <TextInput
          autoFocus
          inputMode="email"
          spellCheck={false}
          aria-labelledby={lineId}
          maxLength={255}
          autoComplete="off"
          placeholder={email}
          value={question.typed}
          onChange={(value) => question.type(String(value))}
        />
      </div>
    </ConfirmDialog>
  );
}
