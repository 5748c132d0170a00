/*
 * Shows a title, a text and one button, which replaces the dead address in the history with the
 * home page, so that going back doesn't return to it.
 */
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { EmptyView } from './empty-view';

/** What an address shows that leads to no page. */
export function NotFoundPage() {
  const navigate = useNavigate();
  return (
    <EmptyView
      title={t('common.notFound.title')}
      text={t('common.notFound.desc')}
      size={120}
      headingLevel={1}
    >
      <Button onClick={() => navigate('/', { replace: true })}>
        {t('common.notFound.backHome')}
      </Button>
    </EmptyView>
  );
}
