import { Checkbox, Input } from 'antd';
import { type KeyboardEvent, useState } from 'react';
import { ROUND_TEXT_MAX, SCHEDULE_LIMITS } from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { isComposing } from '../../frame/dom-events';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { Fact, Section } from './section';
import type { LoadedRound } from './use-round';

/**
 * Who asks, what they want, and what is left to do. Only before the round does the list grow; an item
 * that was being written by then stays in its field.
 */
export function PreparationSection({ round, update, canAdd }: LoadedRound & { canAdd: boolean }) {
  const { interviewer, prepNote, checklist } = round;
  const name: FormName<string> = `new item ${round.id}`;
  const [typed, setTyped] = useState(useRecalledForm(name)?.state ?? '');
  const settle = useKeptForm(name, typed.trim() ? typed : undefined, {
    outlivesPage: true,
    holdsUnsaved: true,
    about: `job ${round.jobTargetId} round ${round.id}`,
  });
  const isFull = checklist.length >= SCHEDULE_LIMITS.checklistMaxItems;
  const showsField = typed !== '' || (canAdd && !isFull);
  if (!showsField && !interviewer && !prepNote && checklist.length === 0) return null;

  function tick(id: string, done: boolean): void {
    void update((now) => ({
      checklist: now.checklist.map((item) => (item.id === id ? { ...item, done } : item)),
    }));
  }

  async function add(event: KeyboardEvent): Promise<void> {
    if (isComposing(event) || !typed.trim()) return;
    const item = { id: crypto.randomUUID(), text: typed.trim(), done: false };
    setTyped('');
    if (await update((now) => ({ checklist: [...now.checklist, item] }))) return;
    // The next item may stand there by now, or one before it that wasn't saved either.
    const withItem = (now?: string): string => joinPresent([item.text, now], '；');
    setTyped(withItem);
    // The drawer may have closed.
    settle(withItem);
  }

  return (
    <Section title={t('schedule.drawer.interviewerTitle')}>
      {interviewer && <Fact label={t('schedule.drawer.interviewer')}>{interviewer}</Fact>}
      {prepNote && <p>{t('schedule.drawer.requirements') + prepNote}</p>}
      {checklist.map(({ id, text, done }) => (
        <Checkbox key={id} checked={done} onChange={() => tick(id, !done)}>
          {text}
        </Checkbox>
      ))}
      {showsField && (
        <Input
          aria-label={t('schedule.drawer.prepLabel')}
          placeholder={t('schedule.drawer.prepPlaceholder')}
          maxLength={ROUND_TEXT_MAX.checklistItem}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onPressEnter={add}
        />
      )}
    </Section>
  );
}
