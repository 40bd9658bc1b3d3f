/*
 * Builds the learner's tab as markup from the state of the moment, without touching the page
 * itself. renderProfile calls the section builders and joins their results in display order; they
 * read the shell's session, the shared account state and the ports of other areas, and keep
 * nothing between calls. Buttons name their action in a data attribute, so no handler is attached
 * here. Optional entries ask isServed first and drop out when it refuses, and an unconnected port
 * gives its empty answer, so the tab can be drawn while some areas are absent. Rendering also
 * schedules the loading of words and favorites.
 */
import { dictionaryLearningLanguage } from "../shared/learning-language";
import { isServed } from "../shell/assembly";
import { html, type Markup, type MarkupValue, noMarkup } from "../shell/html";
import { LANGUAGES, languageIndex, tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { brandHeader } from "../shell/modal";
import { VOCABULARY_CREDITS_URL } from "../shell/settings";
import { type Session, shell } from "../shell/state";
import { appUpdateCardHTML } from "../shell/updater";
import { historyDisplayTitle, watchedAtText } from "./history";
import { legacyAccountImportCard } from "./legacy-import";
import { dictionariesPort, favoritesPort, mediaPort, wordsPort } from "./ports";
import { isReviewer } from "./session-state";
import { account } from "./state";

/**
 * Each of these two names serves both the isServed test and the data-action of the same button.
 * Keeping them in one constant stops the test from asking about a different action than the one
 * the button triggers.
 */
const ALL_VIDEOS = "show-favorite-media";
const CLEAR_CACHE = "clear-cache";

/**
 * Hidden from screen readers because it is only decoration; the button's own text says where it
 * leads.
 */
const forward = html`<span class="entry-mark" aria-hidden="true">›</span>`;

function head(kicker: string, title: string): Markup {
  return html`<div class="section-head"><div><small class="kicker">${kicker}</small><h2>${title}</h2></div></div>`;
}

/**
 * What a card needs to draw itself. A given end replaces the arrow instead of joining it, so a
 * caller that wants something beside the arrow has to include forward in it, as dueWords does.
 */
interface LinkCard {
  action: string;
  kicker: string;
  title: string;
  note: string;
  icon?: MarkupValue;
  end?: MarkupValue;
}

function linkCard({ action, kicker, title, note, icon, end = forward }: LinkCard): Markup {
  // Callers place the card without a test of their own, since an action that isn't served turns
  // the whole card into noMarkup.
  if (!isServed(action)) return noMarkup;
  return html`<button type="button" class="link-card" data-action="${action}">
    ${icon}<span class="row-copy"><small class="kicker">${kicker}</small><b>${title}</b><small>${note}</small></span>${end}
  </button>`;
}

/** A card that says what will stand in an empty place. */
export function profileEmpty(icon: string, title: string, message: string): Markup {
  return html`<div class="profile-empty">${svgIcon(icon)}<b>${title}</b><p>${message}</p></div>`;
}

/**
 * Both branches fill the same four places in the same order: name, note, action, label. A change
 * to one branch must keep that order in the other, because the template below reads the places
 * without knowing which branch supplied them.
 */
function accountCard(session: Session | undefined): Markup {
  const [name, note, action, label] = session
    ? [session.displayName, session.email, "account-profile", tr("账户资料", "Account", "Conta")]
    : [
        tr(
          "登录后同步学习信息",
          "Sign in to sync learning",
          "Entre para sincronizar",
          "Inicie sessão para sincronizar",
        ),
        tr(
          "收藏和观看历史将在各设备间同步。",
          "Favorites and watch history stay in sync on all your devices.",
          "Favoritos e histórico ficam em dia em todos os seus aparelhos.",
          "Os favoritos e o histórico ficam em dia em todos os seus dispositivos.",
        ),
        "open-auth",
        tr("登录 / 注册", "Sign in / Register", "Entrar / Cadastrar-se", "Iniciar sessão / Registar-se"),
      ];
  // The || rather than ?? matters for the picture: an empty avatarData falls back to brand.png
  // just as a missing session does. Without a session the card also gets the class signed-out, and
  // its button becomes the primary one.
  return html`<section class="card account-card ${!session && "signed-out"}">
    <small class="kicker">CONTA · VELTRANA</small>
    <img src="${session?.avatarData || "brand.png"}" alt="VELTRANA" width="56" height="56">
    <div class="row-copy"><b>${name}</b><small>${note}</small></div>
    <button type="button" class="button button-small ${!session && "button-primary"}" data-action="${action}">${label}</button>
  </section>`;
}

/**
 * Shows at most one series card and the first saved episode as a preview. The two come from
 * different ports and are independent: either one alone fills the section, and the empty card
 * appears only when both are undefined. The button to the full list belongs to the filled state,
 * and is further subject to isServed.
 */
function favoriteVideos(): Markup {
  // The port walks the catalog and calls this test with IDs, so the choice follows the order of
  // the catalog and not the order in which the learner saved things.
  const series = mediaPort.firstSeriesCard((id) => account.favoritesMedia.has(id));
  const episode = favoritesPort.firstFavoriteEpisode();
  return html`<section class="section">
    ${head("VÍDEOS · FAVORITOS", tr("我收藏的视频", "My favorite videos", "Meus vídeos favoritos", "Os meus vídeos favoritos"))}
    ${
      series || episode
        ? html`${series && html`<div class="media-grid">${series}</div>`}${episode}
          ${
            isServed(ALL_VIDEOS) &&
            html`<button type="button" class="button button-wide" data-action="${ALL_VIDEOS}">${tr(
              "查看全部收藏视频",
              "View all favorite videos",
              "Ver todos os vídeos favoritos",
            )}</button>`
          }`
        : profileEmpty(
            "star",
            tr(
              "还没有收藏视频",
              "No favorite videos yet",
              "Nenhum vídeo favorito ainda",
              "Ainda não há vídeos favoritos",
            ),
            tr(
              "在视频或 Podcast 详情页点击“收藏”，就会显示在这里。",
              "Tap Favorite on a video or Podcast to see it here.",
              "Toque em Favoritar em um vídeo ou podcast para vê-lo aqui.",
              "Guarde um vídeo ou podcast nos favoritos para o ver aqui.",
            ),
          )
    }
  </section>`;
}

/**
 * Describes the rows as data first, so that the ones whose action isn't served can be filtered out
 * before any markup exists.
 */
function favorites(): Markup {
  const entries = [
    {
      action: "show-favorite-words",
      icon: "book",
      title: tr("收藏单词", "Saved words", "Palavras salvas", "Palavras guardadas"),
      note: tr("查看已收藏的单词", "View saved words", "Ver as palavras salvas", "Ver as palavras guardadas"),
    },
    {
      action: "show-favorite-sentences",
      icon: "quote",
      title: tr("收藏句子", "Saved sentences", "Frases salvas", "Frases guardadas"),
      note: tr(
        "查看双语句子与原声",
        "Bilingual sentences and original audio",
        "Frases bilíngues com o áudio original",
        "Frases bilingues com o áudio original",
      ),
    },
  ].filter(({ action }) => isServed(action));
  // With no row left, the heading would stand over an empty list, so the section goes as a whole.
  if (entries.length === 0) return noMarkup;
  return html`<section class="section">
    ${head("FAVORITOS · VELTRANA", tr("收藏", "Favorites", "Favoritos"))}
    <div class="row-list">${entries.map(
      ({ action, icon, title, note }) =>
        html`<button type="button" class="row" data-action="${action}">${svgIcon(icon)}
          <span class="row-copy"><b>${title}</b><small>${note}</small></span>${forward}</button>`,
    )}</div>
  </section>`;
}

/**
 * The count appears twice, in the note and as a badge before the arrow. With a count of 3 the
 * English note reads "3 words due" and the badge shows 3; with 0 the note says that nothing is due
 * and only the arrow remains. The language that the port reports goes through
 * dictionaryLearningLanguage before it is put in capitals for the kicker.
 */
function dueWords(): Markup {
  const { count, language } = wordsPort.dueWords();
  return linkCard({
    action: "study-due-words",
    kicker: `PALAVRAS · REVISÃO · ${dictionaryLearningLanguage(language).toUpperCase()}`,
    title: tr("复习单词", "Review words", "Revisar palavras", "Rever palavras"),
    note:
      count > 0
        ? `${count}${tr(" 个单词已到期", " words due", " palavras para revisar", " palavras para rever")}`
        : tr("当前没有到期单词", "Nothing due now", "Nada para revisar agora", "Nada para rever agora"),
    end: html`${count > 0 && html`<span class="row-end">${count}</span>`}${forward}`,
  });
}

/**
 * Marks the button whose value equals that of the current language. The comparison is turned into
 * text for aria-pressed because the attribute needs the word "false" on the other buttons, while
 * the class is simply left without "active" there.
 */
function languageSettings(): Markup {
  const current = LANGUAGES[languageIndex()].value;
  return html`<section class="section">
    ${head("IDIOMA DA INTERFACE", tr("界面导航语言", "Interface language", "Idioma da interface"))}
    <div class="language-grid">${LANGUAGES.map(
      ({ value, name }) =>
        html`<button type="button" class="${value === current && "active"}" data-action="set-language"
          data-value="${value}" aria-pressed="${String(value === current)}">${name}</button>`,
    )}</div>
  </section>`;
}

/**
 * Draws the whole section as one button, so a tap anywhere on it opens the history, whether or not
 * there is an entry to show.
 */
function watchHistory(): Markup {
  // Takes index 0 as the latest entry, which relies on account.history being kept newest first. An
  // empty history gives undefined and leads to the empty card, whose message depends on the
  // session: signed in, it says what will appear; signed out, it invites the learner to sign in.
  const latest = account.history[0];
  return html`<section class="section">
    <button type="button" class="history-entry" data-action="show-history">
      <span class="section-head"><span><small class="kicker">HISTÓRICO · VELTRANA</small>
        <b class="section-title">${tr("观看历史", "Watch history", "Histórico")}</b></span>${forward}</span>
      ${
        latest
          ? html`<span class="link-card">${svgIcon("clock")}<span class="row-copy"><b>${historyDisplayTitle(latest)}</b>
              <small>${watchedAtText(latest.watchedAt)}</small></span></span>`
          : profileEmpty(
              "clock",
              tr(
                "还没有观看历史",
                "No watch history yet",
                "Nada no histórico ainda",
                "Ainda não há histórico",
              ),
              shell.session
                ? tr(
                    "播放视频或 Podcast 后会显示在这里。",
                    "Played videos and Podcasts appear here.",
                    "Os vídeos e podcasts reproduzidos aparecem aqui.",
                  )
                : tr(
                    "登录后可跨设备同步观看历史。",
                    "Sign in to sync history across devices.",
                    "Entre para sincronizar o histórico entre aparelhos.",
                    "Inicie sessão para sincronizar o histórico entre dispositivos.",
                  ),
            )
      }
    </button>
  </section>`;
}

/**
 * The policy row is unconditional. The credits row needs a configured URL, and the cache row needs
 * its action to be served. The cache row has no arrow, since it doesn't lead to another page.
 */
function privacy(): Markup {
  return html`<section class="section">
    ${head("PRIVACIDADE · ARMAZENAMENTO", tr("隐私与缓存", "Privacy & cache", "Privacidade e cache"))}
    <div class="row-list">
      <button type="button" class="row" data-action="open-legal" data-page="privacy">${svgIcon("book")}
        <span class="row-copy">${tr("查看隐私协议", "View privacy policy", "Ver a política de privacidade")}</span>${forward}</button>
      ${
        VOCABULARY_CREDITS_URL &&
        html`<button type="button" class="row" data-action="open-external" data-url="${VOCABULARY_CREDITS_URL}">${svgIcon("book")}
        <span class="row-copy">${tr(
          "词汇分级与数据来源",
          "Vocabulary levels & data credits",
          "Níveis do vocabulário e fontes dos dados",
        )}</span>${forward}</button>`
      }
      ${
        isServed(CLEAR_CACHE) &&
        html`<button type="button" class="row" data-action="${CLEAR_CACHE}"><span class="row-mark" aria-hidden="true">↻</span>
        <span class="row-copy">${tr("清理缓存", "Clear cache", "Limpar o cache", "Limpar a cache")}</span></button>`
      }
    </div>
  </section>`;
}

/**
 * Returns two neighbors, the section and the sign-out button after it, so one test of the session
 * in renderProfile governs both. The number of blocked users is read while drawing and is 0 as
 * long as no area has connected the media port.
 */
function safety(): Markup {
  return html`<section class="section">
      ${head("SEGURANÇA · COMUNIDADE", tr("内容安全", "Content safety", "Segurança do conteúdo"))}
      <div class="row-list"><button type="button" class="row" data-action="show-blocked-users">
        <span class="row-mark" aria-hidden="true">⊘</span>
        <span class="row-copy">${tr("已屏蔽用户", "Blocked users", "Usuários bloqueados", "Utilizadores bloqueados")}</span>
        <span class="row-end">${mediaPort.blockedUsers().length}</span>${forward}</button></div>
    </section>
    <button type="button" class="button button-outline button-wide" data-action="sign-out">${tr(
      "退出登录",
      "Sign out",
      "Sair da conta",
      "Terminar sessão",
    )}</button>`;
}

/**
 * Passes two tests before it shows: renderProfile asks isReviewer, and linkCard then asks whether
 * the action is served.
 */
const dictionaryLibrary = (): Markup =>
  linkCard({
    action: "open-dictionary-manager",
    kicker: "DICIONÁRIOS · REVISÃO",
    title: tr("词典库管理", "Dictionary library management", "Gestão de dicionários"),
    note: tr(
      "导入 MDX/MDD、发布、隐藏或回滚",
      "Import MDX/MDD, publish, hide, or roll back",
      "Importar MDX/MDD, publicar, ocultar ou reverter",
    ),
  });

/** The tab of everything that belongs to the learner. */
export function renderProfile(): Markup {
  // The delay of 0 lets the markup be returned before either load starts, so loading can't run in
  // the middle of drawing. Both functions are read from their ports now and called later without
  // their port as `this`, so an implementation must not depend on it.
  setTimeout(wordsPort.needWords, 0);
  setTimeout(dictionariesPort.needFavorites, 0);
  // The order here is the order on the screen. Builders that have nothing to offer return noMarkup
  // or are skipped by a condition, so the sections around them need no adjustment.
  return html`<div class="profile">
    ${brandHeader(tr("我的学习", "My learning", "Meus estudos", "Os meus estudos"), "VELTRANA · MINHA ÁREA")}
    ${accountCard(shell.session)}
    ${mediaPort.reviewCenterEntry()}
    ${isReviewer() && dictionaryLibrary()}
    ${legacyAccountImportCard()}
    <section id="app-update-card" class="card">${appUpdateCardHTML()}</section>
    ${favoriteVideos()}
    ${favorites()}
    ${dueWords()}
    ${languageSettings()}
    ${watchHistory()}
    ${linkCard({
      action: "open-offline-videos",
      kicker: "OFFLINE · VELTRANA",
      title: tr("缓存视频", "Downloaded videos", "Vídeos baixados", "Vídeos transferidos"),
      note: tr(
        "查看、离线观看和管理缓存视频",
        "Watch offline and manage downloads",
        "Assista offline e gerencie os downloads",
        "Veja offline e faça a gestão das transferências",
      ),
    })}
    ${privacy()}
    ${shell.session && safety()}
    ${linkCard({
      action: "open-customer-service",
      kicker: "SUPORTE · VELTRANA",
      title: tr("联系客服", "Customer service", "Atendimento", "Apoio ao cliente"),
      note: tr("查看公众号二维码", "View official-account QR code", "Ver o código QR da conta oficial"),
      icon: html`<img src="customer-service-vunk.png" alt="VELTRANA" width="48" height="48">`,
    })}
  </div>`;
}
