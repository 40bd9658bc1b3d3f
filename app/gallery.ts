// The components side by side, for judging them. Only the development server opens this page.
import { $, $$, setMarkup } from "./shell/dom";
import { html, type Markup } from "./shell/html";
import { LANGUAGES, pageLanguage, tr } from "./shell/i18n";
import { ICON_NAMES, svgIcon } from "./shell/icons";
import { brandHeader, modalHead } from "./shell/modal";
import { shell } from "./shell/state";
import { showToast } from "./shell/toast";

/**
 * `content` is finished markup and goes in as it is, while `kicker` and `title` are strings, which
 * the template escapes.
 */
const section = (kicker: string, title: string, content: Markup) => html`<section class="section">
  <div class="section-head"><div><small class="kicker">${kicker}</small><h2>${title}</h2></div></div>
  ${content}
</section>`;

/** A drawn cover, so that the page needs no picture of its own. */
function cover(hue: number): string {
  // The namespace is required because a picture loaded through `img` is parsed as XML on its own.
  // All four colours derive from one hue: 160 gives a background of 160, a sun of 200, hills of
  // 140 and a foreground of 130. Hues past 360 wrap around, so 370 looks like 10.
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 200"><rect width="320" height="200" fill="hsl(${hue} 45% 62%)"/><circle cx="236" cy="64" r="30" fill="hsl(${hue + 40} 80% 84%)"/><path d="M0 150 80 84l64 52 60-40 116 72v32H0z" fill="hsl(${hue - 20} 42% 34%)"/><path d="M0 176q80-28 160 0t160 0v24H0z" fill="hsl(${hue - 30} 46% 22%)"/></svg>`;
  // Without the encoding, the percent signs in the colours would be read as escapes. It also turns
  // the double quotes into `%22`, so the address can't end the `src` attribute that it is placed
  // in.
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}

/**
 * These texts are fixed and don't pass through `tr`, so the cards built from them can be made
 * once. `as const` keeps each entry a pair, which the destructuring below relies on.
 */
const titles = [
  ["A feira de domingo", "VLOG · A2"],
  ["Entrevista com uma escritora de Lisboa", "演讲访谈 · B2"],
  ["O gato que aprendeu a nadar", "少儿 · A1"],
  ["Notícias da semana em português claro", "新闻 · B1"],
] as const;

/**
 * A constant, since nothing in it depends on the page language. The index spreads the covers over
 * the hues 160, 230, 300 and 370.
 */
const mediaCards = html`<div class="media-grid">${titles.map(
  ([title, meta], index) => html`<button type="button" class="media-card">
    <span class="media-art"><img src="${cover(index * 70 + 160)}" alt=""><span class="badge media-language-badge">BR · PT</span></span>
    <span class="media-copy"><b>${title}</b><small>${meta}</small></span>
  </button>`,
)}</div>`;

/**
 * A function, unlike the cards above, because `tr` has to run again on every draw to pick up a
 * changed language. A fourth text is given where the European Portuguese wording differs from the
 * Brazilian, as with "Excluir conta" and "Eliminar conta". `draw` places this markup twice, so it
 * must not contain an `id`.
 */
const buttons = () => html`<div class="card">
  <div class="button-row">
    <button type="button" class="button button-primary">${svgIcon("play")}${tr("播放", "Play", "Reproduzir")}</button>
    <button type="button" class="button">${tr("查看全部收藏视频", "View all favorite videos", "Ver todos os vídeos favoritos")}</button>
    <button type="button" class="button button-outline">${tr("退出登录", "Sign out", "Sair da conta", "Terminar sessão")}</button>
    <button type="button" class="button button-danger">${tr("注销账号", "Delete account", "Excluir conta", "Eliminar conta")}</button>
    <button type="button" class="button button-primary" disabled>${tr("登录", "Sign in", "Entrar", "Iniciar sessão")}</button>
  </div>
  <p>
    ${(["star", "search", "volume", "bell"] as const).map(
      (name) =>
        html`<button type="button" class="icon-button" aria-label="${name}">${svgIcon(name)}</button>`,
    )}
    <button type="button" class="icon-button active" aria-label="star">${svgIcon("star")}</button>
    <button type="button" class="text-button">${tr("忘记密码", "Forgot password", "Esqueci a senha", "Esqueci-me da palavra-passe")}</button>
  </p>
</div>`;

/**
 * The active entries are fixed by index, the first tab and the second chip, while the levels show
 * a row with nothing chosen. Tapping one changes nothing, as the click listener below doesn't
 * handle these buttons.
 */
const filters = () => html`
  <div class="category-tabs">${[
    tr("推荐", "Featured", "Em destaque"),
    tr("分级听读", "Graded", "Por nível"),
    tr("影视", "Film & TV", "Filmes e séries"),
    tr("演讲访谈", "Talks", "Palestras e entrevistas"),
    tr("语言学习", "Language learning", "Aprendizado de idiomas", "Aprendizagem de línguas"),
  ].map(
    (label, index) => html`<button type="button" class="${index === 0 ? "active" : ""}">${label}</button>`,
  )}</div>
  <div class="scroll-row">${[
    tr("全部", "All", "Todos"),
    tr("巴葡", "Brazilian Portuguese", "Português do Brasil"),
    tr("欧葡", "European Portuguese", "Português europeu"),
    tr("英语", "English", "Inglês"),
    tr("西语", "Spanish", "Espanhol"),
  ].map(
    (label, index) =>
      html`<button type="button" class="chip ${index === 1 ? "active" : ""}">${label}</button>`,
  )}</div>
  <div class="scroll-row">${["A1", "A2", "B1", "B2", "C1", "C2"].map(
    (label) => html`<button type="button" class="chip">${label}</button>`,
  )}</div>
  <div class="segmented">
    <button type="button" class="active">${tr("共享资源", "Shared", "Compartilhados", "Partilhados")}</button>
    <button type="button">${tr("我的资源", "My resources", "Meus recursos", "Os meus recursos")}</button>
  </div>`;

/**
 * The two switches carry their state in `aria-checked` alone, one on and one off, so that both
 * looks stand next to each other. The inner `switch` span is the same in both.
 */
const rows = () => html`<button type="button" class="link-card">
    ${svgIcon("clock")}
    <span class="row-copy"><small class="kicker">PALAVRAS · REVISÃO · PORTUGUÊS</small>
      <b>${tr("复习单词", "Review words", "Revisar palavras", "Rever palavras")}</b>
      <small>${tr("12 个单词已到期", "12 words due", "12 palavras para revisar hoje", "12 palavras para rever hoje")}</small></span>
    <span class="row-end">12</span>${svgIcon("chevronRight")}
  </button>
  <br>
  <div class="row-list">
    <button type="button" class="row">${svgIcon("book")}<span class="row-copy">${tr("查看隐私协议", "View privacy policy", "Ver a política de privacidade")}</span></button>
    <button type="button" class="row">${svgIcon("trash")}<span class="row-copy"><b>${tr("清理缓存", "Clear cache", "Limpar o cache", "Limpar a cache")}</b><small>${tr("不会删除你的收藏", "Keeps your favorites", "Mantém seus favoritos", "Mantém os seus favoritos")}</small></span></button>
    <button type="button" class="row" role="switch" aria-checked="true"><span class="row-copy">${tr("自动播放下一集", "Autoplay next episode", "Reproduzir o próximo episódio")}</span><span class="switch"></span></button>
    <button type="button" class="row" role="switch" aria-checked="false"><span class="row-copy">${tr("循环播放", "Loop episode", "Repetir episódio")}</span><span class="switch"></span></button>
  </div>`;

/**
 * The sample password has five characters, which fits the message asking for at least eight. The
 * message is fixed markup and nothing here validates the input. Each label wraps its input, so no
 * `id` is needed and the same fields can appear in the page and in the sheet at once.
 */
const fields = () => html`<div class="card">
  <button type="button" class="search-field">${svgIcon("search")}${tr("全局搜索", "Global search", "Busca geral", "Pesquisa geral")}</button>
  <br>
  <label class="field"><span>${tr("邮箱", "Email", "E-mail")}</span><input type="email" placeholder="ana@exemplo.pt"></label>
  <label class="field"><span>${tr("密码", "Password", "Senha", "Palavra-passe")}</span><input type="password" value="12345"></label>
  <p class="field-error" role="alert">${tr("密码至少 8 个字符", "Use at least 8 characters", "Use pelo menos 8 caracteres")}</p>
</div>`;

/**
 * Loading, empty, failed and running states in turn. The numbers in the first list only set how
 * many skeleton cards appear; their values are not used.
 */
const states = () => html`<div class="media-grid">
    ${[1, 2].map(() => html`<div class="media-card"><span class="media-art skeleton"></span><span class="media-copy"><span class="skeleton"></span></span></div>`)}
  </div>
  <br>
  <div class="state-card">${svgIcon("star")}
    <h3>${tr("还没有收藏视频", "No favorite videos yet", "Nenhum vídeo favorito ainda", "Ainda não há vídeos favoritos")}</h3>
    <p>${tr("在视频或 Podcast 详情页点击“收藏”，就会显示在这里。", "Tap Favorite on a video or Podcast to see it here.", "Toque em Favoritar em um vídeo ou podcast para vê-lo aqui.", "Guarde um vídeo ou podcast nos favoritos para o ver aqui.")}</p>
  </div>
  <br>
  <div class="state-card">${svgIcon("repeatOne")}
    <h3>${tr("资源加载失败", "Could not load resources", "Não foi possível carregar os recursos")}</h3>
    <p>${tr("资源加载失败，请检查网络后重试。", "Resources could not be loaded. Check your connection and try again.", "Verifique sua conexão e tente novamente.", "Verifique a sua ligação e tente novamente.")}</p>
    <button type="button" class="button button-small">${tr("重试", "Try again", "Tentar novamente")}</button>
  </div>
  <br>
  <div class="progress"><span style="width: 40%"></span></div>
  <div class="spinner" role="status" aria-label="…"></div>`;

/**
 * Each size completes the name of a custom property, so "3xl" reads `--text-3xl`. If the style
 * sheet lacks that property, the line silently takes the inherited size. The icons come from
 * `ICON_NAMES`, so a name added there shows up here without a change.
 */
const foundations = html`<div class="card">
    ${["3xl", "2xl", "xl", "lg", "md", "sm", "xs", "2xs"].map(
      (size) =>
        html`<p style="font-size: var(--text-${size}); line-height: var(--leading-snug)">Saudade 思念 ${size}</p>`,
    )}
  </div>
  <br>
  <div class="card" style="display: flex; flex-wrap: wrap; gap: 16px">${ICON_NAMES.map(
    (name) => html`<span title="${name}">${svgIcon(name)}</span>`,
  )}</div>`;

/**
 * Builds the whole page anew from `shell.language`, at the start and after each choice of
 * language. Text typed into the fields of the page doesn't survive this.
 */
function draw(): void {
  // Set before the check for the page element, so the document's language is updated even when
  // there is nothing to draw into.
  document.documentElement.lang = pageLanguage();
  const page = $("#app");
  if (!page) return;
  // Each language button carries its `value` in `data-language`, which the click listener writes
  // back to `shell.language`; the comparison here then marks it as active. The night section
  // repeats three groups for comparison with the ones above. Its negative margin cancels the page
  // gutter so that the background reaches the edges, and its padding puts the same gutter back
  // around the content.
  setMarkup(
    page,
    html`${brandHeader(tr("视频", "Video", "Vídeos"))}
    <div class="segmented">${LANGUAGES.map(
      ({ value, name }) =>
        html`<button type="button" data-language="${value}" class="${shell.language === value ? "active" : ""}">${name}</button>`,
    )}</div>
    ${section("VÍDEO", tr("精选内容", "Featured content", "Conteúdo em destaque"), html`<div class="stack-tight">${filters()}</div><br>${mediaCards}`)}
    ${section("BOTÕES", "Buttons", buttons())} ${section("LISTAS", "Rows", rows())}
    ${section("CAMPOS", "Fields", fields())} ${section("ESTADOS", "States", states())}
    <section class="section night" style="margin-inline: calc(-1 * var(--gutter)); padding: 24px var(--gutter); background: var(--surface-page)">
      <div class="stack">${filters()}${rows()}${buttons()}</div></section>
    ${section("BASE", "Type and icons", foundations)}
    <div class="button-row section">
      <button type="button" class="button" data-try="toast">Toast</button>
      <button type="button" class="button" data-try="sheet">Sheet</button>
    </div>`,
  );
}

/**
 * The sheet goes into `#modal-root`, apart from the page that `draw` fills. It shows the same
 * fields as the page, in the language current at the moment of opening.
 */
function openSheet(): void {
  const root = $("#modal-root");
  if (!root) return;
  setMarkup(
    root,
    html`<div class="layer modal-backdrop"><section class="modal">
      <div class="sheet-drag-handle"></div>${modalHead(tr("绑定邮箱登录", "Enable email sign-in", "Ativar acesso por e-mail"))}
      <div class="sheet-body">${fields()}<br><button type="button" class="button button-primary button-wide">${tr("完成绑定", "Finish", "Concluir")}</button></div>
    </section></div>`,
  );
}

// One listener on the document serves all buttons. Listeners on the buttons themselves would be
// lost whenever `draw` replaces them.
document.addEventListener("click", (event) => {
  // The test is for `Element` and not `HTMLElement`, because a click on an icon has an SVG element
  // as its target. `closest` then climbs from there to the button.
  const target = event.target instanceof Element ? event.target : undefined;
  const language = target?.closest<HTMLElement>("[data-language]")?.dataset.language;
  if (language) {
    // The language must change before the redraw, which reads it to mark the active button.
    shell.language = language;
    draw();
  }
  const trial = target?.closest<HTMLElement>("[data-try]")?.dataset.try;
  if (trial === "toast") showToast(tr("已保存", "Saved", "Salvo", "Guardado"));
  if (trial === "sheet") openSheet();
  // Closing removes all open layers, not just the one that was tapped. A tap on the backdrop
  // beside the sheet doesn't count as closing.
  if (target?.closest(".modal-close")) for (const layer of $$(".modal-backdrop")) layer.remove();
});

// This has to stay below the constants above: `draw` reads `section`, `mediaCards` and the others,
// and calling it before they are initialised would throw.
draw();
