/*
 * Lets a person without a project join one, create one, accept an invitation or continue without
 * any. Typed words reach the search only after a pause, and a hit that is chosen goes to joinOne,
 * while the form goes to buildOne. Both, like an accepted invitation, end in enter unless a join
 * still needs the owner's consent. A shared ref lets only one join or creation run at a time. What
 * happens after entering, skipping or signing out is left to the callbacks.
 */
import { cn } from '@velmora/core/look/cn';
import { readOf } from '@velmora/core/async/read';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { projectSearchView } from '@velmora/core/settings/new-project-dialog';
import type { ProjectSearchHit } from '@velmora/core/settings/new-project-requests';
import {
  BUILD_PROJECT_FAILED,
  JOIN_PROJECT_FAILED,
  PROJECT_SEARCHING,
  SEARCH_PROJECTS_FAILED,
} from '@velmora/core/settings/new-project-words';
import { maySignOut } from '@velmora/core/web/leave/may-sign-out';
import { offerLateResult } from '@velmora/core/workspace/late-result';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useMyJoinRequests } from '@velmora/hooks/settings/use-my-join-requests';
import { useNewProject } from '@velmora/hooks/settings/use-new-project';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useTypingPause } from '@velmora/hooks/shared/use-typing-pause';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useId, useRef, useState, type FormEvent } from 'react';
import { withQueryCache } from '../services/query-cache';
import { MyInvitationsBanner } from './my-invitations-banner';
import { ProjectHits } from './project-hits';

export interface ChooseAProjectScreenProps {
  /** Called when the person has become a member of a project. */
  onEntered(): void;
  /** Called when the person continues without a project, in their private space. */
  onSkip(): void;
  /**
   * Called only after maySignOut has agreed, so the caller need not ask about unsaved work again.
   */
  onSignOut(): void;
}

/** Hides the browser's own × in the search box, which is blue. */
const NO_CLEAR_MARK_CLASS = '[&::-webkit-search-cancel-button]:hidden';

/**
 * Shown instead of the workspace to a person who is not a member of any project, until they join one or choose
 * 先用私人空間.
 */
export const ChooseAProjectScreen = withQueryCache(ChooseAProject);

/**
 * Not exported: other modules get it wrapped in withQueryCache, as the constant above. That works
 * before this line because function declarations are hoisted.
 */
function ChooseAProject({ onEntered, onSkip, onSignOut }: ChooseAProjectScreenProps) {
  const [typedWords, setTypedWords] = useState('');
  // What is searched for, as opposed to what the box shows. If 設計 and then 設計組 are typed without a
  // pause, typedWords takes both values in turn, but this goes straight to 設計組. hasBegun tells the
  // untouched box from one that was emptied again, since the words are empty in both.
  const [searched, setSearched] = useState({ words: '', hasBegun: false });
  const [name, setName] = useState('');
  // Joining and creating keep separate failures, so that each message appears in its own column
  // and a new try clears only its own.
  const [buildFailure, setBuildFailure] = useState('');
  const [joinFailure, setJoinFailure] = useState('');
  const [status, setStatus] = useState('');
  const searchId = useId();
  const nameId = useId();

  const waiting = useMyJoinRequests();
  const { search, build, join } = useNewProject(searched.words, searched.hasBegun);
  const { hits, searched: hasSearched, searching } = projectSearchView(search);
  const typingPause = useTypingPause((words: string) => setSearched({ words, hasBegun: true }));
  // Disables the buttons, but only from the next render on. isActing below closes that gap.
  const isBusy = build.isPending || join.isPending;
  const isMounted = useIsMounted();
  const askToConfirm = useAskToConfirm();
  const signOut = async () => {
    if (await maySignOut(askToConfirm)) onSignOut();
  };
  // The common end of joining, creating and accepting an invitation. Any of them can finish after
  // the screen has gone, so it looks at that moment whether the screen is still mounted.
  const enter = () => {
    if (isMounted()) onEntered();
    // The person has continued to their private space and may be writing there. Reloading the page would lose that.
    else offerLateResult(onEntered, { title: '你已加入專案，重新載入後就看得到', label: '重新載入' });
  };
  /**
   * Whether a project is being joined or created. This is a ref, so that the second click of a double click already
   * sees it. Once a project is created, it stays true until the page is replaced.
   */
  const isActing = useRef(false);
  // Empty until the requests have been read, which keeps the box with the waiting projects hidden.
  const waitingProjects = waiting.data?.requests.map(({ projectName }) => projectName) ?? [];

  // Handles its own failures, so the caller can ignore the promise.
  const joinOne = async ({ id }: ProjectSearchHit) => {
    if (isActing.current) return;
    isActing.current = true;
    setJoinFailure('');
    // Otherwise the message about an earlier request would stay next to the result of this one.
    setStatus('');
    try {
      const { kind, project } = await join.mutateAsync(id);
      // Only this kind leaves the person outside the project, so the screen stays and says what
      // they are waiting for. Any other kind counts as being a member.
      if (kind === 'requested') {
        setStatus(`已送出加入「${project.name}」的申請，請等待專案擁有者同意。`);
        // Not awaited: the new request appears in the list when the read is done, and the next
        // join need not wait for it.
        void waiting.refetch();
      } else enter();
    } catch (error) {
      setJoinFailure(errorMessage(error, JOIN_PROJECT_FAILED));
    }
    // Reached after a success and after a failure, so a person who has asked to join one project
    // can go on to another.
    isActing.current = false;
  };

  const buildOne = async (event: FormEvent) => {
    // Comes before the checks, because the browser would otherwise submit the form itself and load
    // the page again, even for an empty name.
    event.preventDefault();
    // Only the request gets the trimmed name. For ' 設計組 ' it sends '設計組', and the box keeps what
    // was typed, also after a failure.
    const trimmed = name.trim();
    // Repeats what the disabled button prevents, because a second submit can come before the
    // button has been drawn again.
    if (trimmed === '' || isActing.current) return;
    isActing.current = true;
    setBuildFailure('');
    try {
      await build.mutateAsync(trimmed);
      enter();
    } catch (error) {
      setBuildFailure(errorMessage(error, BUILD_PROJECT_FAILED));
      // Released only on failure, so the person can try again. After a success, another Enter
      // while the workspace is being opened would create a second project.
      isActing.current = false;
    }
  };

  return (
    <main
      data-test="choose-a-project-screen"
      tabIndex={-1}
      className="flex h-full overflow-y-auto bg-canvas p-6 outline-none"
    >
      <div className="m-auto flex w-full max-w-3xl flex-col gap-6">
        <header className="text-center">
          <h1 className="text-xl font-semibold">選擇專案</h1>
          <p className="mt-2 text-muted">加入一個專案，或建立你自己的專案 · Join or create a project</p>
        </header>
        {status && (
          <StatusText role="status" data-test="choose-status" className="text-center">
            {status}
          </StatusText>
        )}
        {waitingProjects.length > 0 && (
          <p
            data-test="waiting-join-requests"
            className="rounded-xl border border-line bg-surface-2 px-4 py-3 wrap-anywhere"
          >
            等待同意的申請：{waitingProjects.join('、')}
          </p>
        )}
        <MyInvitationsBanner onAccepted={enter} />
        <div className="grid grid-cols-1 gap-6 md:grid-cols-2 md:gap-10">
          <section className="flex min-w-0 flex-col gap-4">
            <h2 className="text-base font-semibold">加入現有專案</h2>
            <Label label="搜尋專案名稱 · Search projects" htmlFor={searchId}>
              <TextInput
                id={searchId}
                type="search"
                className={NO_CLEAR_MARK_CLASS}
                autoComplete="off"
                data-test="choose-project-search"
                value={typedWords}
                onChange={(value) => {
                  // The box must follow every key at once, so its value is set here directly, and
                  // only the search waits for the pause.
                  setTypedWords(String(value));
                  typingPause.typed(String(value));
                }}
              />
            </Label>
            {joinFailure && (
              <StatusText tone="error" role="alert" data-test="choose-join-error">
                {joinFailure}
              </StatusText>
            )}
            {searching && <StatusText role="status">{PROJECT_SEARCHING}</StatusText>}
            <ReadFailed read={readOf(search, SEARCH_PROJECTS_FAILED)} />
            {hasSearched && !searching && (
              <ProjectHits
                hits={hits}
                noteOf={({ instantJoin }) =>
                  instantJoin
                    ? `你的信箱網域（${waiting.data?.emailDomain ?? ''}）符合，可直接加入`
                    : '需要專案擁有者同意'
                }
                isBusy={isBusy}
                onJoin={(hit) => void joinOne(hit)}
              />
            )}
          </section>
          <section className="flex min-w-0 flex-col gap-4 max-md:border-t max-md:border-line max-md:pt-6">
            <h2 className="text-base font-semibold">建立新專案</h2>
            <form className="flex flex-col gap-4" onSubmit={(event) => void buildOne(event)}>
              <Label label="專案名稱 · Project name" htmlFor={nameId}>
                <TextInput
                  id={nameId}
                  maxLength={255}
                  autoComplete="off"
                  data-test="choose-project-name"
                  aria-invalid={buildFailure !== ''}
                  className={cn(buildFailure && 'border-danger')}
                  value={name}
                  onChange={(value) => setName(String(value))}
                />
                {buildFailure && (
                  <StatusText tone="error" role="alert" data-test="choose-build-error">
                    {buildFailure}
                  </StatusText>
                )}
              </Label>
              <Button
                type="submit"
                data-test="choose-project-build"
                className="w-full"
                disabled={isBusy || name.trim() === ''}
              >
                {build.isPending ? '建立中…' : '建立專案'}
              </Button>
            </form>
          </section>
        </div>
        <footer className="flex flex-col items-center gap-2 text-center">
          <Button variant="outline" data-test="choose-skip" onClick={onSkip}>
            先用私人空間
          </Button>
          <p className="text-muted">你可以之後在設定的「專案」分頁建立或加入專案。</p>
          <Button variant="link" onClick={() => void signOut()}>
            登出
          </Button>
        </footer>
      </div>
    </main>
  );
}
