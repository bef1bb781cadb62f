/*
 * Describes, before anything is changed, what an import would do for each of its two targets: the
 * open workflow and a new one. The facts about the file itself are shown once, and the credentials
 * are then listed separately for each target, because the same file may match different ones. A
 * target without a plan is left out.
 */
import {
  credentialMatchesText,
  emptyCredentialsText,
  fileNamesText,
  type ImportPlan,
} from '@velmora/core/workflow/transfer/import-plan';
import { StatusText } from '@velmora/ui/form/status-text';

export interface ImportSummaryProps {
  /**
   * What an import into the open workflow would do. Null if the person may not change it, or until its credentials are
   * read.
   */
  intoOpen: ImportPlan | null;
  /**
   * Null as long as there is no plan for a new workflow.
   */
  asNew: ImportPlan | null;
}

/** Shows what an import would do. */
export function ImportSummary({ intoOpen, asNew }: ImportSummaryProps) {
  // Both plans are made from the same text, so either can supply the node count and the unknown
  // types.
  const summary = (intoOpen ?? asNew)?.summary;
  // Without a plan there is nothing to describe, so not even the empty frame is drawn.
  if (!summary) return null;
  const { nodeCount, unknownTypes } = summary;
  return (
    // A file may contain hundreds of credentials. The keyboard can scroll the list.
    <div
      tabIndex={0}
      role="group"
      aria-label="匯入的內容"
      className="flex max-h-[min(12rem,30vh)] shrink-0 flex-col gap-1.5 overflow-y-auto rounded-md border border-line bg-surface-4 px-3 py-2 text-sm wrap-anywhere"
    >
      <p>這個檔案有 {nodeCount} 個節點。</p>
      {unknownTypes.length > 0 ? (
        <StatusText tone="warning">
          其中 {unknownTypes.length} 種節點這個版本還沒有，會變成「不認識的節點」：
          {fileNamesText(unknownTypes)}
          。它們的設定會原封不動留著。
        </StatusText>
      ) : (
        <p className="text-success-ink">每一種節點這個版本都有。</p>
      )}
      <CredentialLines
        plan={intoOpen}
        matched="匯入到現在這個工作流時，憑證對到了："
        empty="匯入到現在這個工作流時，這些節點原本用的憑證沒有開放給這個工作流，會留白，要自己再選一次："
        withoutPassword="匯入到現在這個工作流時，這些節點沒有密碼或密鑰（匯出的檔案不含這些），需要的話要自己再填一次："
      />
      <CredentialLines
        plan={asNew}
        matched="建立成新的工作流時，憑證對到了："
        empty="建立成新的工作流時，這些節點的憑證會留白："
        withoutPassword="建立成新的工作流時，這些節點沒有密碼或密鑰，需要的話要自己再填一次："
        afterEmpty="。新的工作流是你的私人工作流，只有你自己的私人憑證中，權限清單有「所有私人工作流」的，會開放給它；其他憑證，請憑證的擁有者在憑證的「權限」分頁加上它，再回來選。"
      />
    </div>
  );
}

/**
 * The texts are introductions, each followed by the list that it announces.
 */
interface CredentialLinesProps {
  plan: ImportPlan | null;
  matched: string;
  empty: string;
  /**
   * Follows the list of empty credentials, and is therefore shown only if that list is.
   */
  afterEmpty?: string;
  withoutPassword: string;
}

/**
 * Each list that is empty drops its line with its introduction, so a plan with three empty lists
 * draws nothing.
 */
function CredentialLines({ plan, matched, empty, afterEmpty, withoutPassword }: CredentialLinesProps) {
  if (!plan) return null;
  // Renamed to `nodes`, because the prop `withoutPassword` already holds the introduction to this
  // list.
  const { matchedCredentials, emptyCredentials, withoutPassword: nodes } = plan.summary;
  return (
    <>
      {matchedCredentials.length > 0 && (
        <p>
          {matched}
          {credentialMatchesText(matchedCredentials)}
        </p>
      )}
      {emptyCredentials.length > 0 && (
        <StatusText tone="warning">
          {empty}
          {emptyCredentialsText(emptyCredentials)}
          {afterEmpty}
        </StatusText>
      )}
      {nodes.length > 0 && (
        <StatusText tone="warning">
          {withoutPassword}
          {fileNamesText(nodes)}
        </StatusText>
      )}
    </>
  );
}
