import { Checkbox, Input } from 'antd';
import { type KeyboardEvent, useState } from 'react';
import { ROUND_TEXT_MAX, SCHEDULE_LIMITS } from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import { useUnsavedForm } from '../../frame/before-quit';
import { isComposing } from '../../frame/dom-events';
import { Fact, Section } from './section';
import type { LoadedRound } from './use-round';

/** By round, what stands in the field for a new item. It outlives the drawer, as a failed save may. */
const unentered = new Map<string, string>();

/** Who asks, what they want, and what is left to do. Only before the round does the list grow. */
export function PreparationSection({ round, update, canAdd }: LoadedRound & { canAdd: boolean }) {
  const { interviewer, prepNote, checklist } = round;
  const [typed, showTyped] = useState(() => unentered.get(round.id) ?? '');
  useUnsavedForm(typed.trim() !== '');
  if (!canAdd && !interviewer && !prepNote && checklist.length === 0) return null;

  function setTyped(text: string): void {
    unentered.set(round.id, text);
    showTyped(text);
  }

  function tick(id: string, done: boolean): void {
    void update((now) => ({
      checklist: now.checklist.map((item) => (item.id === id ? { ...item, done } : item)),
    }));
  }

  async function add(event: KeyboardEvent): Promise<void> {
    if (isComposing(event) || !typed.trim()) return;
    const item = { id: crypto.randomUUID(), text: typed.trim(), done: false };
    setTyped('');
    const isSaved = await update((now) => ({ checklist: [...now.checklist, item] }));
    if (!isSaved && !unentered.get(round.id)) setTyped(item.text);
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
      {canAdd && checklist.length < SCHEDULE_LIMITS.checklistMaxItems && (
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
