import { CodeBox } from '@velmora/app-shared/code/code-box';

export interface JsonBoxProps {
  value: string;
  onChange?: (text: string) => void;
  readOnly?: boolean;
  /** How many rows of text the box opens with. */
  rows?: number;
  placeholder?: string;
}

/** The JSON of a workflow. It takes the height that its dialog leaves, and scrolls by itself. */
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
