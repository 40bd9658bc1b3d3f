/**
 * Holds the wording of the privacy policy and the user agreement in three languages, as plain data
 * without any logic. The page code picks a document by its route name and a language by its code,
 * then prints the title, the line about its validity and the sections in the order given here. The
 * codes of this type are the inner keys of the table, so adding one makes the compiler ask for a
 * translation of both documents. Choosing the fallback language and mapping the codes to HTML
 * language tags happen where the page is built, and need the same change.
 */
type LegalLanguage = "zh" | "en" | "pt";

/**
 * One document in one language. All its strings are plain text: the page inserts them through
 * Hono's html template, which escapes them, so a tag written in a paragraph would appear as
 * characters and not as markup.
 */
interface LegalText {
  /**
   * Used twice on the page, in the browser's title and as the main heading, so it has to make
   * sense without the text around it.
   */
  title: string;
  /**
   * A finished phrase in the document's own language, printed under the heading as it stands.
   * Nothing parses it as a date, so each translation words it freely, and a change has to be made
   * in every language by hand.
   */
  updated: string;
  /** A heading and its paragraphs. */
  sections: [heading: string, ...paragraphs: string[]][];
}

/**
 * The outer key is also the address of the page, so "terms" with "pt" is what /terms?lang=pt
 * shows, under the title "Termos de Uso". The nested Record types demand every pair of document
 * and language, which is why the lookup needs no check for a missing text. The compiler doesn't
 * compare the translations with each other: a section added to one language has to be added to the
 * other two as well. The texts also describe how the server behaves, such as one session for each
 * kind of device, so a change of that behavior touches all three versions.
 */
export const legalTexts: Record<"privacy" | "terms", Record<LegalLanguage, LegalText>> = {
  privacy: {
    zh: {
      title: "隐私政策",
      updated: "2026 年 12 月起适用",
      sections: [
        [
          "数据存放在哪里",
          "本服务运行在您自己的电脑上。您的账号和学习记录保存在这台电脑的数据文件夹中，不会发送到别处。",
        ],
        [
          "我们保存什么",
          "账号：邮箱、显示名称、您选择的头像，以及经过加密处理、无法还原的密码。",
          "学习记录：收藏、观看历史、单词复习进度，用于在您的设备之间保持同步。",
          "使用记录：打开应用、浏览和播放内容等少量事件，仅在登录后记录。",
        ],
        ["保留在设备上的内容", "您导入的词典和图书、下载的视频以及收藏的句子只保存在设备上。"],
        [
          "删除数据",
          "您可以随时在账号页面删除账号。删除后，服务器上的账号和学习记录会一并清除，且无法恢复。",
        ],
      ],
    },
    en: {
      title: "Privacy Policy",
      updated: "In force since December 2026",
      sections: [
        [
          "Where your data is",
          "This service runs on your own computer. Your account and what you learn are kept in its data folder and are sent nowhere else.",
        ],
        [
          "What is kept",
          "Your account: e-mail address, display name, the photo you choose, and your password in a form that can’t be read back.",
          "Your learning: favorites, watch history and word reviews, so that your devices stay in step.",
          "Your use of the app: a few events such as opening it or playing a video, only while you are signed in.",
        ],
        [
          "What stays on your device",
          "Dictionaries and books that you import, videos that you download and sentences that you save are kept on the device alone.",
        ],
        [
          "Deleting your data",
          "You can delete your account on the account page at any time. Your account and everything you learned are then removed from the server for good.",
        ],
      ],
    },
    pt: {
      title: "Política de Privacidade",
      updated: "Em vigor desde dezembro de 2026",
      sections: [
        [
          "Onde ficam os seus dados",
          "Este serviço funciona no seu próprio computador. A sua conta e o seu progresso ficam na pasta de dados dele e não são enviados para nenhum outro lugar.",
        ],
        [
          "O que é guardado",
          "Conta: e-mail, nome de exibição, a foto que você escolher e a senha, em um formato que não pode ser lido.",
          "Aprendizagem: favoritos, histórico e revisões de palavras, para manter os seus dispositivos sincronizados.",
          "Uso do aplicativo: poucos eventos, como abrir o aplicativo ou reproduzir um vídeo, apenas com a sessão iniciada.",
        ],
        [
          "O que fica no dispositivo",
          "Dicionários e livros importados, vídeos baixados e frases salvas ficam somente no dispositivo.",
        ],
        [
          "Como excluir os seus dados",
          "Você pode excluir a conta a qualquer momento na página da conta. A conta e todo o progresso são então removidos do servidor definitivamente.",
        ],
      ],
    },
  },
  terms: {
    zh: {
      title: "用户协议",
      updated: "2026 年 12 月起适用",
      sections: [
        ["服务内容", "Veltrana 通过视频、播客和图书帮助您学习语言。您可以免费使用本服务进行个人学习。"],
        [
          "您的账号",
          "请妥善保管密码。每种设备同时只能保持一个登录状态；在另一台同类设备上登录会结束之前的登录。",
        ],
        [
          "您上传的内容",
          "请只上传您有权分享的内容。公开分享的内容须先经过审核。",
          "您可以举报不当内容，也可以屏蔽上传者。违反本协议的内容可能会被移除。",
        ],
        ["责任范围", "词典释义和字幕可能有误，请在重要场合另行核实。请自行备份数据文件夹。"],
      ],
    },
    en: {
      title: "User Agreement",
      updated: "In force since December 2026",
      sections: [
        [
          "The service",
          "Veltrana helps you learn languages with videos, podcasts and books. You may use it free of charge for your own learning.",
        ],
        [
          "Your account",
          "Keep your password to yourself. You can be signed in on one device of each kind; signing in on another one ends the earlier session.",
        ],
        [
          "What you upload",
          "Upload only what you have the right to share. Content is reviewed before others can see it.",
          "You can report content and block uploaders. Content that breaks this agreement may be removed.",
        ],
        [
          "Limits",
          "Definitions and subtitles can contain mistakes; check them elsewhere when it matters. Keep a backup of the data folder.",
        ],
      ],
    },
    pt: {
      title: "Termos de Uso",
      updated: "Em vigor desde dezembro de 2026",
      sections: [
        [
          "O serviço",
          "O Veltrana ajuda você a aprender idiomas com vídeos, podcasts e livros. O uso para estudo pessoal é gratuito.",
        ],
        [
          "A sua conta",
          "Não compartilhe a sua senha. É possível manter uma sessão em cada tipo de dispositivo; entrar em outro do mesmo tipo encerra a sessão anterior.",
        ],
        [
          "O que você envia",
          "Envie apenas conteúdo que você tem o direito de compartilhar. Todo conteúdo é revisado antes de ficar visível para outras pessoas.",
          "Você pode denunciar conteúdo e bloquear quem o enviou. Conteúdo que viole estes termos pode ser removido.",
        ],
        [
          "Limites",
          "Definições e legendas podem conter erros; confira em outra fonte quando for importante. Mantenha uma cópia da pasta de dados.",
        ],
      ],
    },
  },
};
