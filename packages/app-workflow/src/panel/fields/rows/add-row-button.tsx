import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

interface AddRowButtonProps {
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

export function AddRowButton({ label, disabled, onClick }: AddRowButtonProps) {
  return (
    <Button
      type="button"
      variant="outline"
      size="toolbar"
      disabled={disabled}
      onClick={onClick}
      className="self-start border-dashed text-xs"
    >
      <Icon name="plus" />
      {label}
    </Button>
  );
}
