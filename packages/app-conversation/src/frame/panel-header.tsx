import {
  ConversationIcon,
  type ConversationIconName,
} from '@velmora/app-shared/conversation/conversation-icon';
import { IconButton } from '@velmora/ui/button/icon-button';

export interface PanelHeaderProps {
  icon: ConversationIconName;
  title: string;
  onClose: () => void;
}

/** The header of a panel beside the messages, aligned with the header of the conversation. */
export function PanelHeader({ icon, title, onClose }: PanelHeaderProps) {
  return (
    <header className="flex h-12 shrink-0 items-center gap-2 border-b border-line pr-3 pl-4">
      <ConversationIcon name={icon} className="text-muted" />
      <h2 className="grow font-semibold">{title}</h2>
      <IconButton label="關閉" onClick={() => onClose()}>
        <ConversationIcon name="close" />
      </IconButton>
    </header>
  );
}
