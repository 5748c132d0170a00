/*
 * An icon-only close button, whose label is its accessible name because the icon is hidden from
 * assistive technology.
 */
import { CloseOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { t } from '#shared/text/i18n';

interface CloseButtonProps {
  onClick: () => void;
  /**
   * Passing undefined also gives the translated default.
   */
  label?: string | undefined;
  disabled?: boolean;
}

export function CloseButton({ label = t('common.close'), ...rest }: CloseButtonProps) {
  return (
    <Button
      type="text"
      size="small"
      className="qv-close"
      icon={<CloseOutlined aria-hidden />}
      aria-label={label}
      {...rest}
    />
  );
}
