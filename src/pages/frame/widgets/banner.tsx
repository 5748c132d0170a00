import {
  CheckCircleFilled,
  CloseCircleFilled,
  ExclamationCircleFilled,
  InfoCircleFilled,
} from '@ant-design/icons';
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names';
import { CloseButton } from './close-button';
import type { Tone } from './tone';
import './banner.css';

const ICONS: Record<Tone, ReactNode> = {
  neutral: <InfoCircleFilled />,
  info: <InfoCircleFilled />,
  warning: <ExclamationCircleFilled />,
  success: <CheckCircleFilled />,
  error: <CloseCircleFilled />,
};

interface BannerProps extends Omit<ComponentProps<'div'>, 'title'> {
  tone?: Tone | undefined;
  /** In place of the tone's own. */
  icon?: ReactNode;
  /** What is the matter. */
  title?: ReactNode;
  /** What to do about it. */
  children?: ReactNode;
  /** Small buttons, as a rule one. */
  action?: ReactNode;
  onClose?: (() => void) | undefined;
  closeLabel?: string | undefined;
}

/** Stands at the top of what it speaks of. A failure interrupts a screen reader; the rest waits. */
export function Banner(props: BannerProps) {
  const {
    tone = 'info',
    icon,
    title,
    action,
    onClose,
    closeLabel,
    className,
    children,
    ...rest
  } = props;
  return (
    <div
      className={classNames('qv-banner', className)}
      data-tone={tone}
      role={tone === 'error' ? 'alert' : 'status'}
      {...rest}
    >
      <div className="qv-banner-message">
        <span className="qv-banner-icon" aria-hidden>
          {icon ?? ICONS[tone]}
        </span>
        <div className="qv-banner-text">
          {title && <div className="qv-banner-title">{title}</div>}
          {children && <div className="qv-banner-detail">{children}</div>}
        </div>
      </div>
      {action && <div className="qv-banner-actions">{action}</div>}
      {onClose && <CloseButton onClick={onClose} label={closeLabel} />}
    </div>
  );
}

/** A banner across the whole window, under the title bar: it speaks of the application. */
export function Strip({ className, ...rest }: BannerProps) {
  return <Banner className={classNames('qv-strip', className)} {...rest} />;
}
