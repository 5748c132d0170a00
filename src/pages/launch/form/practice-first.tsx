/*
 * Suggests a practice to a user whose total of live interviews is zero, and takes the position and
 * company entered so far along to the practice page.
 */
import { useQuery } from '@tanstack/react-query';
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { LaunchForm } from '#shared/launch/launch-form';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';

/** Somebody who has never had an interview here may only be looking for a try. */
export function PracticeFirstNote({ form }: { form: LaunchForm }) {
  const navigate = useNavigate();
  const { data } = useQuery({
    queryKey: ['account', 'interviews', 'live-count'],
    queryFn: () => api.getInterviews(1, 1, 'LIVE'),
    staleTime: 0,
  });
  // While the count is loading or couldn't be read, the total is undefined, not 0, so the hint
  // waits for a confirmed zero.
  if (data?.total !== 0) return null;

  const [position, company] = [form.position.trim(), form.company.trim()];
  // Spreading an empty string adds no key, so blank fields are left out: " Cook " with no company
  // gives just `position: 'Cook'`.
  const prefill = { ...(position && { position }), ...(company && { company }) };
  return (
    <div className="qv-practice-first">
      {t('interview.config.noRealInterviewHint')}
      <Button size="small" onClick={() => navigate('/practice', { state: { prefill } })}>
        {t('interview.config.goPractice')}
      </Button>
    </div>
  );
}
