import { useEffect, useState } from 'react';

interface OpenQuestion<Subject, Answer> {
  subject: Subject;
  /** Closes the question. Only the first answer counts. */
  answer(answer?: Answer): void;
}

/** For work that stops to ask in a dialog. It gets no answer when the page goes away first. */
export function useQuestion<Subject, Answer>() {
  const [question, setQuestion] = useState<OpenQuestion<Subject, Answer>>();
  useEffect(() => {
    if (question) return () => question.answer();
  }, [question]);

  const ask = (subject: Subject): Promise<Answer | undefined> =>
    new Promise((resolve) => {
      const asked: OpenQuestion<Subject, Answer> = {
        subject,
        answer(answer) {
          resolve(answer);
          setQuestion((open) => (open === asked ? undefined : open));
        },
      };
      setQuestion(asked);
    });
  return { question, ask };
}
