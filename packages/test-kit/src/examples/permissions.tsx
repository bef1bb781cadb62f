/*
 * Draws the permission window, the permission pane and the sharing tab as seen by people with
 * different rights. Each pane or window gets an address that picks an answer from ANSWERS, so what
 * a reader may do is set by the data there and not by props. Sharing makes no request: its hooks
 * get local functions that accept or refuse a change. The default export puts every group inside a
 * CannedSite with these answers.
 */
import { ExecutorMoveConfirm } from '@velmora/app-shared/permission/executor-move-confirm';
import { FormPermissionPane } from '@velmora/app-shared/permission/form-permission-pane';
import { PermissionWindow } from '@velmora/app-shared/permission/permission-window';
import { ShareTab } from '@velmora/app-shared/sharing/share-tab';
import { HttpError } from '@velmora/core/http/http-client';
import {
  EXECUTOR_MOVE_NONE,
  EXECUTOR_MOVE_SECTIONS,
  EXECUTOR_PLACE_NOTE,
  executorMoveListLine,
} from '@velmora/core/permission/move-words';
import { noneWords } from '@velmora/core/async/read';
import { useFormPermission } from '@velmora/hooks/permission/use-form-permission';
import { useCustomLink } from '@velmora/hooks/sharing/use-custom-link';
import { usePublicBox } from '@velmora/hooks/sharing/use-public-box';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { GRANTEE_KINDS, grantOf, permissionAnswerWith } from '../permission-records';
import { CannedSite } from './canned-site';
import type { ExampleGroup } from './example-group';
import { Opener } from './opener';

/**
 * Shared by the panes and the window, so an empty list reads the same in both.
 */
const EMPTY_NOTE = noneWords('還沒有加入任何對象。只有擁有者能使用它。');

/**
 * Covers the different kinds of grantee, with and without an explicit list of actions. member is
 * added by a spread after grantOf builds the record. The workflow's long name tests a narrow row,
 * and its kind is the one that gets a note in Pane.
 */
const GRANTS = [
  grantOf('members', 'atrium', '所有專案成員'),
  { ...grantOf('user', 'chen', '陳柏翰', ['edit', 'delete']), member: true },
  grantOf('user', 'wu', '吳思穎'),
  grantOf('agent', 'rota', '排班助理', ['edit']),
  grantOf('workflow', 'weekly', '每週一早上寄出上一週的門市營運報告'),
];

/**
 * "/theirs" has the same grants as "/mine" but with the three rights turned off, so the two differ
 * only in what may be changed. "/unreachable" is deliberately left without an entry: it is the
 * address of the last pane and the candidates path of "/empty". Three of the candidates for
 * "atrium" already have a grant, while "lin" and "design" don't.
 */
const ANSWERS = {
  '/mine': permissionAnswerWith({ grants: GRANTS }),
  '/theirs': permissionAnswerWith({
    grants: GRANTS,
    may_manage: false,
    may_change_owner: false,
    may_change_place: false,
  }),
  '/empty': permissionAnswerWith({ candidates: '/unreachable' }),
  '/candidates/private': { kinds: [], candidates: [] },
  '/candidates/atrium': {
    kinds: GRANTEE_KINDS,
    candidates: [
      { kind: 'members', id: 'atrium', name: '所有專案成員' },
      { kind: 'user', id: 'lin', name: '林怡君', email: 'lin@velmora.example' },
      { kind: 'user', id: 'chen', name: '陳柏翰', email: 'chen@velmora.example' },
      { kind: 'role', id: 'design', name: '設計' },
      { kind: 'agent', id: 'rota', name: '排班助理' },
    ],
  },
  '/people': { id: 'wu', name: '吳思穎' },
};

/**
 * The address doubles as the key, so panes side by side are told apart. The note under a row
 * depends only on its kind; of the grants above, only the weekly workflow gets one.
 */
function Pane({ address }: { address: string }) {
  const { draft } = useFormPermission({ key: address, address, paneShown: true, eager: false });
  return (
    <FormPermissionPane
      draft={draft}
      emptyNote={EMPTY_NOTE}
      rowNote={({ kind }) => (kind === 'workflow' ? '這個工作流已經不在這個專案裡。' : null)}
    />
  );
}

/**
 * One flag drives both views. With it, the custom link starts as "handbook" and can be edited;
 * without it there is no custom link, so the address ends in the fallback code and the note is
 * left out. The public switch is also locked while a change is being saved, which prevents a
 * second toggle before the first has finished.
 */
function Share({ mayChange }: { mayChange: boolean }) {
  // The save function returns the value it is given, so every toggle succeeds.
  const publicBox = usePublicBox(true, async (next) => next);
  const link = useCustomLink(mayChange ? 'handbook' : null, saveSlug, () => {});
  return (
    <ShareTab
      link={`https://velmora.example/document-share/${link.saved || '8f3a61c2'}`}
      prefix="/document-share/"
      slug={link.saved || null}
      maySaveSlug={mayChange}
      slugDraft={link.draft}
      onSlugType={link.type}
      onSlugSave={link.save}
      slugError={link.error}
      isPublic={publicBox.value}
      mayChangePublic={mayChange && !publicBox.saving}
      onTogglePublic={(next) => void publicBox.toggle(next)}
      publicNote={mayChange && '本設定將同步更改「新人手冊」的公開分享設定'}
    />
  );
}

/**
 * Plays the server's part for the custom link. A slug with a space, such as "my book", throws a
 * 422 with a message, "my-book" is returned as it is, and an empty one becomes null, meaning no
 * custom link. Being a function declaration, it can be used by Share above.
 */
async function saveSlug(slug: string) {
  if (slug.includes(' ')) throw new HttpError(422, '', { message: '連結不能有空白。' });
  return slug || null;
}

/**
 * Each dialog is mounted only while its opener is open, so reopening it starts afresh. Confirming
 * the move only closes the dialog, like cancelling it.
 */
function Dialogs() {
  return (
    <div className="flex gap-2">
      <Opener words="權限">
        {(close) => (
          <PermissionWindow
            address="/mine"
            title="「值班表」的權限"
            testName="example-permissions"
            emptyNote={EMPTY_NOTE}
            placeNote={EXECUTOR_PLACE_NOTE}
            move={{
              sections: EXECUTOR_MOVE_SECTIONS,
              none: EXECUTOR_MOVE_NONE,
              // The first argument is skipped because the line depends only on the destination.
              listLine: (_, destination) => executorMoveListLine(destination),
            }}
            onSaved={() => {}}
            onClose={close}
          />
        )}
      </Opener>
      <Opener words="換專案">
        {(close) => (
          <ExecutorMoveConfirm
            question={{
              destination: '私人',
              losers: { agent: ['所有專案 AI Agent', '排班助理'], workflow: ['每週報告'] },
            }}
            onCancel={close}
            onConfirm={close}
          />
        )}
      </Opener>
      <Opener words="分享">
        {(close) => (
          <ModalShell title="分享與權限" onClose={close}>
            <Share mayChange />
          </ModalShell>
        )}
      </Opener>
    </div>
  );
}

const groups: ExampleGroup[] = [
  { title: '對話框', isWide: true, Examples: Dialogs },
  {
    title: '權限：擁有者、只能看的人、空的清單、讀不到',
    isWide: true,
    // The order follows the group's title: owner, someone who can only look, an empty list, and
    // one that can't be read. The last address has no answer in ANSWERS.
    Examples: () => (
      <div className="grid grid-cols-2 gap-10">
        {['/mine', '/theirs', '/empty', '/unreachable'].map((address) => (
          <Pane key={address} address={address} />
        ))}
      </div>
    ),
  },
  { title: '分享', Examples: () => <Share mayChange /> },
  { title: '分享：只能看的人', Examples: () => <Share mayChange={false} /> },
];

/**
 * The wrapped components are made once at import; making them during a render would remount the
 * examples and drop their state.
 */
export default groups.map(({ Examples, ...group }): ExampleGroup => ({
  ...group,
  Examples: () => (
    <CannedSite answers={ANSWERS}>
      <Examples />
    </CannedSite>
  ),
}));
