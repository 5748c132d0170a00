import { CheckCircleFilled } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { Card } from '../../frame/widgets/card';
import './cards.css';

/** Stands where a question was, once it has been answered. */
export function Thanks({ children }: { children: ReactNode }) {
  return (
    <Card className="qv-thanks" role="status">
      <CheckCircleFilled aria-hidden />
      {children}
    </Card>
  );
}
