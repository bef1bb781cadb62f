/*
 * Draws a toggle that holds no state of its own: `on` comes from the caller, and a press hands the
 * opposite value to `onChange`. The tooltip tells the present state, while the label names what a
 * press does.
 */
import { IconButton } from '@velmora/ui/button/icon-button';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { cn } from '@velmora/core/look/cn';

export interface TurnLinkButtonProps {
  on: boolean;
  onChange: (on: boolean) => void;
}

/** Sets whether both data panes switch to another run of the node together. */
export const TurnLinkButton = ({ on, onChange }: TurnLinkButtonProps) => (
  <Tooltip content={on ? '輸入與輸出會一起切換執行次數' : '輸入與輸出各自切換執行次數'}>
    <IconButton
      label={on ? '取消輸入與輸出一起切換' : '讓輸入與輸出一起切換'}
      className={cn(on && 'bg-primary-wash text-primary-ink')}
      onClick={() => onChange(!on)}
    >
      <Icon name={on ? 'link' : 'unlink'} />
    </IconButton>
  </Tooltip>
);
