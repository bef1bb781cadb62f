import { CodeBox } from '@velmora/app-shared/code/code-box';

export interface JsonBoxProps {
  value: string;
  onChange?: (text: string) => void;
  readOnly?: boolean;
  autofocus?: boolean;
  /** The initial height in rows of text. */
  rows?: number;
  placeholder?: string;
}

/** The JSON text of a workflow. It fills the available height of its dialog, and scrolls by itself. */
export const JsonBox = ({ onChange = () => {}, rows = 5, ...rest }: JsonBoxProps) => (
  <CodeBox
    {...rest}
    language="json"
    size="xs"
    rows={rows}
    ariaLabel="工作流 JSON"
    onChange={onChange}
    className="max-h-none min-h-0"
  />
);
