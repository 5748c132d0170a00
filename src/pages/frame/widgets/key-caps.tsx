import { acceleratorKeyNames, formatAcceleratorForDisplay } from '#shared/prefs/accelerator';
import './key-caps.css';

interface KeyCapsProps {
  /** As it is stored: "Control+Alt+M". */
  accelerator: string;
  mac: boolean;
  large?: boolean;
}

/** A combination of keys, each as it is printed on the keyboard. */
export function KeyCaps({ accelerator, mac, large }: KeyCapsProps) {
  return (
    <span
      className="qv-keys"
      data-large={large}
      role="img"
      aria-label={formatAcceleratorForDisplay(accelerator, mac)}
    >
      {acceleratorKeyNames(accelerator, mac).map((name) => (
        <kbd key={name}>{name}</kbd>
      ))}
    </span>
  );
}
