/*
 * Draws the real chat header in a browser and checks what a person can read, press and hover. One
 * helper supplies a full set of harmless props, and each test overrides the few that matter to it.
 * The cases cover the title and button row for several kinds of conversation, the read-only state,
 * and the overlap of the faces in a group.
 */
import { drawChatPart } from '@velmora/test-kit/conversation/draw-chat-part';
import { sampleConversation, sampleParticipant } from '@velmora/test-kit/conversation/sample-messages';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ChatHeader, type ChatHeaderProps } from './chat-header';

const ignore = () => {};
/**
 * A group whose current user is not an admin, so the edit button is missing until a case overrides
 * that flag.
 */
const peopleChat = {
  isGroupChat: true,
  isCurrentUserAdmin: false,
  showCustomerPanel: true,
  onOpenEditChannel: ignore,
  onToggleCustomerPanel: ignore,
};

const drawHeader = (props: Partial<ChatHeaderProps>) =>
  drawChatPart(
    <ChatHeader
      conversation={sampleConversation()}
      isDraftAi={false}
      agents={[{ id: 'a1', name: '會計助理' }]}
      currentUserId="lin"
      onOpenMobileSidebar={ignore}
      onSearch={ignore}
      onToggleStar={ignore}
      onToggleArchive={ignore}
      {...props}
    />,
  );

// Each row holds a name, the props, the whole text of the header, and the button labels from left
// to right. The text joins the title with the agent or channel name: 王小姐 and 客服 give 王小姐客服.
it.each<[string, Partial<ChatHeaderProps>, string, string[]]>([
  ['a draft', { isDraftAi: true, selectedAgent: 'a1' }, '新對話會計助理', []],
  [
    'a one-on-one',
    { conversation: sampleConversation({ is_starred: true, is_archived: true }) },
    '陳柏宇',
    ['搜尋訊息', '移除星號', '取消封存'],
  ],
  [
    'a group for its admin',
    {
      conversation: sampleConversation({ title: '木作', is_group: true }),
      peopleChat: { ...peopleChat, isCurrentUserAdmin: true },
    },
    '木作',
    ['編輯頻道', '搜尋訊息', '加上星號', '封存對話'],
  ],
  [
    'a customer',
    {
      conversation: sampleConversation({
        type: 'external',
        external_platform: 'line',
        title: '王小姐',
        metadata: { external_channel_name: '客服' },
      }),
      peopleChat,
    },
    '王小姐客服',
    ['隱藏客戶資訊', '搜尋訊息', '加上星號', '封存對話'],
  ],
])('shows the title and the buttons of %s', async (_, props, title, buttons) => {
  await drawHeader(props);
  expect(document.querySelector('header')!.textContent).toBe(title);
  // A role query skips elements that are not displayed. The button for the conversation list has
  // `md:hidden`, so it is missing from these lists as long as the test window is at least that
  // wide.
  expect(
    page
      .getByRole('button')
      .elements()
      .map((button) => button.ariaLabel),
  ).toEqual(buttons);
  await expectAccessible();
});

it('says why a button is disabled, and leaves the side panel usable', async () => {
  const onToggle = vi.fn();
  await drawHeader({
    readOnlyReason: '目前離線，只能閱讀',
    onOpenShare: ignore,
    sidePanel: { open: true, onToggle },
  });
  // The four are share, search, star and archive.
  await expect.element(page.getByRole('button', { disabled: true })).toHaveLength(4);
  await page.getByRole('button', { name: '加上星號' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('目前離線，只能閱讀');
  await page.getByRole('button', { name: '關閉對話資訊', pressed: true }).click();
  // One call with an empty argument list: the click event is not handed on to the callback.
  expect(onToggle.mock.calls).toEqual([[]]);
});

it('shows three members of a group', async () => {
  const participants = ['lin', 'a', 'b', 'c', 'd'].map((id) => sampleParticipant(id));
  await drawHeader({ conversation: sampleConversation({ is_group: true, participants }) });
  const lefts = Array.from(
    document.querySelectorAll('header svg[width="18"]'),
    (face) => face.getBoundingClientRect().left,
  );
  // Five participants give three faces. Each is 18 pixels wide and starts 12 pixels after the one
  // before, so neighbours overlap by 6.
  expect(lefts.map((left) => left - lefts[0]!)).toEqual([0, 12, 24]);
});
