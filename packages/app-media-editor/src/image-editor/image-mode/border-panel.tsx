/*
 * Shows the border settings it is given and reports each edit as a change of one field.
 * BorderPanel holds no state, so the caller must merge the change and pass the new settings back,
 * or the controls keep showing the old value. Width and colour are offered only while the style is
 * not 'none', whereas the corner radius can be edited without a border line.
 */
import {
  BORDER_PRESET_COLOURS,
  BORDER_STYLE_OPTIONS,
  BORDER_WIDTH_RANGE,
  type BorderSettings,
} from '@velmora/core/media-editor/image-editor/picture-border';
import { Button } from '@velmora/ui/button/button';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { Slider } from '@velmora/ui/form/slider';
import type { ReactNode } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarPanel } from '../parts/editor-toolbar';
import { NumberField } from './number-field';

export interface BorderPanelProps {
  settings: BorderSettings;
  /**
   * Upper limit of the radius slider and its number field. The caller works it out, since it
   * depends on the picture.
   */
  radiusMax: number;
  /**
   * Gets only the changed field, for example { borderWidth: 6 }, so it must not be taken for
   * complete settings.
   */
  onChange(changes: Partial<BorderSettings>): void;
  onClose(): void;
}

export function BorderPanel({ settings, radiusMax, onChange, onClose }: BorderPanelProps) {
  const { borderStyle, borderWidth, borderColor, borderRadius } = settings;
  return (
    <ToolbarPanel className="flex w-72 flex-col gap-3 p-3">
      <div className="flex items-center justify-between">
        <h3 className="font-semibold">邊框設定</h3>
        <IconButton label="關閉" onClick={onClose}>
          <EditorIcon name="x" size={16} />
        </IconButton>
      </div>
      <Group label="樣式">
        {BORDER_STYLE_OPTIONS.map(({ value, label }) => (
          <Button
            key={value}
            variant={value === borderStyle ? 'primary' : 'outline'}
            size="toolbar"
            aria-pressed={value === borderStyle}
            className="flex-1 px-0"
            onClick={() => onChange({ borderStyle: value })}
          >
            {label}
          </Button>
        ))}
      </Group>
      {borderStyle !== 'none' && (
        <>
          <Group label="粗度">
            <SliderWithBox
              label="粗度"
              {...BORDER_WIDTH_RANGE}
              value={borderWidth}
              onValue={(width) => onChange({ borderWidth: width })}
            />
          </Group>
          <Group label="顏色">
            <ColourPick
              aria-label="顏色"
              value={borderColor}
              presets={BORDER_PRESET_COLOURS}
              onChange={(colour) => onChange({ borderColor: colour })}
            />
          </Group>
        </>
      )}
      <Group label="圓角">
        <SliderWithBox
          label="圓角"
          min={0}
          max={radiusMax}
          value={borderRadius}
          onValue={(radius) => onChange({ borderRadius: radius })}
        />
      </Group>
    </ToolbarPanel>
  );
}

/**
 * The label is used twice: aria-label names the group for assistive technology, and the span shows
 * it.
 */
function Group({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div role="group" aria-label={label} className="flex flex-col gap-1.5">
      <span className="text-xs text-muted">{label}</span>
      <div className="flex items-center gap-2">{children}</div>
    </div>
  );
}

/**
 * Ties a slider and a number field to one value. Both report through onValue, so an edit in one
 * shows in the other once the caller passes the new value back.
 */
function SliderWithBox({ onValue, ...range }: Parameters<typeof NumberField>[0]) {
  return (
    <>
      <Slider {...range} onChange={onValue} />
      <NumberField {...range} onValue={onValue} />
    </>
  );
}
