import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

interface AddRowButtonProps {
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

/** It must be beside the rows. */
export function AddRowButton({ label, disabled, onClick }: AddRowButtonProps) {
  return (
    <Button
      type="button"
      variant="outline"
      size="toolbar"
      disabled={disabled}
      onClick={({ currentTarget }) => addToWrite(onClick, currentTarget.parentElement)}
      className="self-start border-dashed text-xs"
    >
      <Icon name="plus" />
      {label}
    </Button>
  );
}
