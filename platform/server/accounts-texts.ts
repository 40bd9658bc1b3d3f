/*
 * Picks the wording of an account refusal by its name and the request's Accept-Language header.
 * The names double as results: createCodes answers with some of them, and the sign-in routes pass
 * these on to accountText unchanged. The caller gets a plain string and does the refusing itself.
 */
import type { Context } from "hono";

/**
 * The order counts, since accountText takes the texts apart by position. An entry without a
 * European text uses the Brazilian one in its place.
 */
type Texts = readonly [chinese: string, english: string, brazilian: string, european?: string];

/** What the account endpoints say when they refuse. The page shows it as it stands, so it says what to do next. */
const texts = {
  signInAgain: [
    "请重新登录",
    "Please sign in again",
    "Entre novamente na sua conta",
    "Inicie sessão novamente",
  ],
  replaced: [
    "该账号已在另一台同类型设备登录，本设备已自动退出",
    "This account signed in on another device of the same type. This device was signed out.",
    "Esta conta entrou em outro aparelho do mesmo tipo. A sessão neste aparelho terminou.",
    "Esta conta iniciou sessão noutro dispositivo do mesmo tipo. A sessão neste dispositivo terminou.",
  ],
  wrongPassword: [
    "邮箱或密码错误",
    "Wrong email or password",
    "E-mail ou senha incorretos",
    "E-mail ou palavra-passe incorretos",
  ],
  tooManyPasswords: [
    "密码错误次数过多，请 15 分钟后再试，或重置密码。",
    "Too many wrong passwords. Try again in 15 minutes, or reset your password.",
    "Muitas senhas incorretas. Tente de novo em 15 minutos ou redefina a senha.",
    "Demasiadas palavras-passe incorretas. Tente de novo dentro de 15 minutos ou reponha a palavra-passe.",
  ],
  badEmail: [
    "请输入有效的邮箱地址",
    "Enter a complete email address, such as ana@example.com",
    "Digite um e-mail completo, como ana@example.com",
    "Introduza um e-mail completo, como ana@example.com",
  ],
  emailTaken: [
    "该邮箱已注册，请直接登录或重置密码。",
    "This email already has an account. Sign in with it, or reset its password.",
    "Este e-mail já tem uma conta. Entre com ele ou redefina a senha.",
    "Este e-mail já tem uma conta. Inicie sessão com ele ou reponha a palavra-passe.",
  ],
  emailUnknown: [
    "该邮箱尚未注册，请检查拼写或先注册。",
    "No account uses this email. Check the spelling, or register first.",
    "Nenhuma conta usa este e-mail. Confira a grafia ou cadastre-se primeiro.",
    "Nenhuma conta usa este e-mail. Verifique a ortografia ou registe-se primeiro.",
  ],
  codeTooSoon: [
    "验证码刚刚发送过，请一分钟后再试。",
    "A code was sent just now. Ask for another one in a minute.",
    "Um código acabou de ser enviado. Peça outro em um minuto.",
    "Acabou de ser enviado um código. Peça outro dentro de um minuto.",
  ],
  tooManyCodes: [
    "发送验证码次数过多，请一小时后再试。",
    "Too many codes for this email. Try again in an hour.",
    "Muitos códigos para este e-mail. Tente novamente em uma hora.",
    "Demasiados códigos para este e-mail. Tente novamente dentro de uma hora.",
  ],
  wrongCode: [
    "验证码错误，请检查后重新输入。",
    "This code is not right. Check it and enter it again.",
    "O código não está correto. Confira e digite de novo.",
    "O código não está correto. Verifique-o e introduza-o de novo.",
  ],
  deadCode: [
    "验证码已失效，请重新发送。",
    "This code is no longer valid. Send a new one.",
    "Este código não vale mais. Envie um novo.",
    "Este código já não é válido. Envie um novo.",
  ],
  shortPassword: [
    "密码至少需要 8 个字符",
    "Use at least 8 characters for the password",
    "Use pelo menos 8 caracteres na senha",
    "Use pelo menos 8 caracteres na palavra-passe",
  ],
  badName: [
    "昵称最多 80 个字符，不能含控制字符",
    "Use up to 80 characters without control characters",
    "Use até 80 caracteres, sem caracteres de controle",
    "Use até 80 caracteres, sem caracteres de controlo",
  ],
  googleFailed: [
    "Google 登录已失效，请重试。",
    "This Google sign-in is no longer valid. Please try again.",
    "Este acesso com o Google não vale mais. Tente novamente.",
    "Este início de sessão com o Google já não é válido. Tente novamente.",
  ],
} satisfies Record<string, Texts>;

/**
 * Because satisfies checks the entries but keeps their keys, this is a union of the exact names
 * and not just string: asking for a name without an entry fails to compile.
 */
export type AccountText = keyof typeof texts;

/** The text in the language that the request asks for; Chinese speakers are the app's learners. */
export function accountText(c: Context, name: AccountText): string {
  // Just the start of the header counts, without weights: "en-US,pt;q=0.8" gives English, but
  // "fr-FR,en;q=0.9" gives Chinese although it lists English. Lower case lets "pt-PT" match the
  // test below, and a missing header matches no test, so it ends in Chinese too.
  const language = c.req.header("Accept-Language")?.toLowerCase() ?? "";
  // The default steps in when the fourth text is undefined. The annotation matters: it widens the
  // entry to Texts, where that text may be absent.
  const [chinese, english, brazilian, european = brazilian]: Texts = texts[name];
  if (language.startsWith("en")) return english;
  // Must come before the test for "pt", which "pt-pt" would pass as well. "pt-BR" and a plain "pt"
  // go on to the Brazilian text.
  if (language.startsWith("pt-pt")) return european;
  return language.startsWith("pt") ? brazilian : chinese;
}
