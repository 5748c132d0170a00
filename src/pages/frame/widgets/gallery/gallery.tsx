import { App, ConfigProvider } from 'antd';
import zhCN from 'antd/locale/zh_CN';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router-dom';
import { FloatingAppHost } from '../../root/floating-app-host';
import '../../theme/page.css';
import { FakeCore } from '../../testing/fake-core';
import { AppThemeProvider } from '../../theme/app-theme-provider';
import { Page } from '../page';
import { AnswerSamples } from './answer-samples';
import { FormSamples, SettingSamples } from './form-samples';
import { LayerSamples } from './layer-samples';
import { ListSamples } from './list-samples';
import { NoticeSamples } from './notice-samples';
import './gallery.css';

/**
 * All shared widgets on one page, to look at while one works on them. `npm run dev` shows
 * it at `/frame/widgets/gallery/`, and with `?floating` as the floating window draws them; the
 * application doesn't contain it.
 */

const query = new URLSearchParams(location.search);

function Gallery() {
  return (
    <main className="qv-app-shell qv-gallery" data-sky={query.get('sky') ?? 'plain'}>
      <Page>
        <ListSamples />
        <FormSamples />
        <SettingSamples />
        <NoticeSamples />
        <AnswerSamples />
        <LayerSamples />
      </Page>
    </main>
  );
}

const Theme = query.has('floating') ? FloatingAppHost : AppThemeProvider;

new FakeCore();
createRoot(document.getElementById('root') as HTMLElement).render(
  <MemoryRouter>
    <ConfigProvider locale={zhCN}>
      <Theme>
        <App component={false}>
          <Gallery />
        </App>
      </Theme>
    </ConfigProvider>
  </MemoryRouter>,
);
