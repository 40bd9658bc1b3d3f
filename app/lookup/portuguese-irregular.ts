/*
 * Holds irregular Portuguese forms by base form and answers two opposite questions from that one
 * table. Going from form to base, it builds a map once, at load, from accent-free search keys to
 * base forms, so that a search can propose entries. Going from base to form, it keeps the
 * spellings with their accents and confirms or rejects a proposed pair. Compounds such as conter
 * have no rows: they are split into prefix and inner verb, and the inner verb's row answers for
 * them. The size of a row also matters, since it decides whether the ending rules for regular
 * verbs may still be tried after the table has said no.
 */
import { normalizeWordSearch } from "../shared/headword-keys";

/** Irregular forms as written, by their base form. The order of the rows is the order in which they are tried. */
const FORMS: Record<string, string> = {
  ser: `
    sou és é somos sois são era eras éramos éreis eram fui foste foi fomos fostes foram fora foras
    fôramos fôreis fossem serei serás será seremos sereis serão seria serias seríamos seríeis seriam
    seja sejas sejamos sejais sejam fosse fosses fôssemos fôsseis for fores formos fordes forem sê
    sede sendo sido`,
  estar: `
    estou estás está estamos estais estão estava estavas estávamos estáveis estavam estive estiveste
    esteve estivemos estivestes estiveram estivera estiveras estivéramos estivéreis estarei estarás
    estará estaremos estareis estarão estaria estarias estaríamos estaríeis estariam esteja estejas
    estejamos estejais estejam estivesse estivesses estivéssemos estivésseis estivessem estiver
    estiveres estivermos estiverdes estiverem estai estando estado`,
  ter: `
    tenho tens tem temos tendes têm tinha tinhas tínhamos tínheis tinham tive tiveste teve tivemos
    tivestes tiveram tivera tiveras tivéramos tivéreis terei terás terá teremos tereis terão teria
    terias teríamos teríeis teriam tenha tenhas tenhamos tenhais tenham tivesse tivesses tivéssemos
    tivésseis tivessem tiver tiveres tivermos tiverdes tiverem tende tendo tido`,
  haver: `
    hei hás há havemos haveis hão havia havias havíamos havíeis haviam houve houveste houvemos
    houvestes houveram houvera houveras houvéramos houvéreis haverei haverás haverá haveremos
    havereis haverão haveria haverias haveríamos haveríeis haveriam haja hajas hajamos hajais hajam
    houvesse houvesses houvéssemos houvésseis houvessem houver houveres houvermos houverdes houverem
    havendo havido`,
  ir: `
    vou vais vai vamos ides vão ia ias íamos íeis iam fui foste foi fomos fostes foram fora foras
    fôramos fôreis irei irás irá iremos ireis irão iria irias iríamos iríeis iriam vá vás vades
    fosse fosses fôssemos fôsseis fossem for fores formos fordes forem ide indo ido`,
  vir: `
    venho vens vem vimos vindes vêm vinha vinhas vínhamos vínheis vinham vim vieste veio viemos
    viestes vieram viera vieras viéramos viéreis virei virás virá viremos vireis virão viria virias
    viríamos viríeis viriam venha venhas venhamos venhais venham viesse viesses viéssemos viésseis
    viessem vier vieres viermos vierdes vierem vinde vindo`,
  fazer: `
    faço fazes faz fazemos fazeis fazem fazia fazias fazíamos fazíeis faziam fiz fizeste fez fizemos
    fizestes fizeram fizera fizeras fizéramos fizéreis farei farás fará faremos fareis farão faria
    farias faríamos faríeis fariam faça faças façamos façais façam fizesse fizesses fizéssemos
    fizésseis fizessem fizer fizeres fizermos fizerdes fizerem fazei fazendo feito feita feitos
    feitas`,
  dizer: `
    digo dizes diz dizemos dizeis dizem dizia dizias dizíamos dizíeis diziam disse disseste dissemos
    dissestes disseram dissera disseras disséramos disséreis direi dirás dirá diremos direis dirão
    diria dirias diríamos diríeis diriam diga digas digamos digais digam dissesse dissesses
    disséssemos dissésseis dissessem disser disseres dissermos disserdes disserem dizei dizendo dito
    dita ditos ditas`,
  poder: `
    posso podes pode podemos podeis podem podia podias podíamos podíeis podiam pude pudeste pôde
    pudemos pudestes puderam pudera puderas pudéramos pudéreis poderei poderás poderá poderemos
    podereis poderão poderia poderias poderíamos poderíeis poderiam possa possas possamos possais
    possam pudesse pudesses pudéssemos pudésseis pudessem puder puderes pudermos puderdes puderem
    podendo podido`,
  querer: `
    quero queres quer queremos quereis querem queria querias queríamos queríeis queriam quis
    quiseste quisemos quisestes quiseram quisera quiseras quiséramos quiséreis quererei quererás
    quererá quereremos querereis quererão quereria quererias quereríamos quereríeis quereriam queira
    queiras queiramos queirais queiram quisesse quisesses quiséssemos quisésseis quisessem quiser
    quiseres quisermos quiserdes quiserem querendo querido querida queridos queridas`,
  saber: `
    sei sabes sabe sabemos sabeis sabem sabia sabias sabíamos sabíeis sabiam soube soubeste soubemos
    soubestes souberam soubera souberas soubéramos soubéreis saberei saberás saberá saberemos
    sabereis saberão saberia saberias saberíamos saberíeis saberiam saiba saibas saibamos saibais
    saibam soubesse soubesses soubéssemos soubésseis soubessem souber souberes soubermos souberdes
    souberem sabendo sabido`,
  dar: `
    dou dás dá damos dais dão dava davas dávamos dáveis davam dei deste deu demos destes deram dera
    deras déramos déreis darei darás dará daremos dareis darão daria darias daríamos daríeis dariam
    dê dês deis deem desse desses déssemos désseis dessem der deres dermos derdes derem dando dado
    dada dados dadas`,
  ver: `
    vejo vês vê vemos vedes veem via vias víamos víeis viam vi viste viu vimos vistes viram vira
    viras víramos víreis verei verás verá veremos vereis verão veria verias veríamos veríeis veriam
    veja vejas vejamos vejais vejam visse visses víssemos vísseis vissem vir vires virmos virdes
    virem vede vendo visto vista vistos vistas`,
  pôr: `
    ponho pões põe pomos pondes põem punha punhas púnhamos púnheis punham pus puseste pôs pusemos
    pusestes puseram pusera puseras puséramos puséreis porei porás porá poremos poreis porão poria
    porias poríamos poríeis poriam ponha ponhas ponhamos ponhais ponham pusesse pusesses puséssemos
    pusésseis pusessem puser puseres pusermos puserdes puserem ponde pondo posto posta postos postas`,
  trazer: `
    trago trazes traz trazemos trazeis trazem trazia trazias trazíamos trazíeis traziam trouxe
    trouxeste trouxemos trouxestes trouxeram trouxera trouxeras trouxéramos trouxéreis trarei trarás
    trará traremos trareis trarão traria trarias traríamos traríeis trariam traga tragas tragamos
    tragais tragam trouxesse trouxesses trouxéssemos trouxésseis trouxessem trouxer trouxeres
    trouxermos trouxerdes trouxerem trazendo trazido`,
  caber: `
    caibo cabes cabe cabemos cabeis cabem cabia cabias cabíamos cabíeis cabiam coube coubeste
    coubemos coubestes couberam caiba caibas caibamos caibais caibam coubesse coubesses coubéssemos
    coubésseis coubessem couber couberes coubermos couberdes couberem cabendo cabido`,
  sair: `
    saio sais sai saímos saís saem saía saías saíamos saíeis saíam saí saíste saiu saístes saíram
    saia saias saiamos saiais saiam saísse saísses saíssemos saísseis saíssem sair saíres sairmos
    sairdes saírem saindo saído`,
  ler: `
    leio lês lê lemos ledes leem lia lias líamos líeis liam li leste leu lestes leram leia leias
    leiamos leiais leiam lesse lesses lêssemos lêsseis lessem lendo lido lida lidos lidas`,
  ouvir: `
    ouço ouves ouve ouvimos ouvis ouvem ouvia ouvias ouvíamos ouvíeis ouviam ouvi ouviste ouviu
    ouvistes ouviram ouça ouças ouçamos ouçais ouçam ouvindo ouvido ouvida ouvidos ouvidas`,
  pedir: `
    peço pedes pede pedimos pedis pedem pedia pedias pedíamos pedíeis pediam pedi pediste pediu
    pedistes pediram peça peças peçamos peçais peçam pedindo pedido pedida pedidos pedidas`,
  sentir: `
    sinto sentes sente sentimos sentis sentem sinta sintas sintamos sintais sintam sentido sentida
    sentidos sentidas`,
  dormir: "durmo dormes dorme dormimos dormis dormem durma durmas durmamos durmais durmam dormido",
  servir: "sirvo serves serve servimos servis servem sirva sirvas sirvamos sirvais sirvam servido",
  preferir: `
    prefiro preferes prefere preferimos preferis preferem prefira prefiras prefiramos prefirais
    prefiram preferido`,
  ferir: `
    firo feres fere ferimos feris ferem fira firas firamos firais firam ferido ferida feridos
    feridas`,
  mentir: "minto mentes mente mentimos mentis mentem minta mintas mintamos mintais mintam mentido",
  medir: "meço medes mede medimos medis medem meça meças meçamos meçais meçam medido",
  perder: `
    perco perdes perde perdemos perdeis perdem perca percas percamos percais percam perdido perdida
    perdidos perdidas`,
  valer: "valho vales vale valemos valeis valem valha valhas valhamos valhais valham valido",
  cair: "caio cais cai caímos caís caem caia caias caiamos caiais caiam caído caída caídos caídas",
  crer: "creio crês crê cremos credes creem creia creias creiamos creiais creiam crido",
  rir: "rio ris ri rimos rides riem ria rias riamos riais riam rido",
  seguir: `
    sigo segues segue seguimos seguis seguem siga sigas sigamos sigais sigam seguido seguida
    seguidos seguidas`,
  conseguir: `
    consigo consegues consegue conseguimos conseguis conseguem consiga consigas consigamos consigais
    consigam conseguido`,
  fugir: "fujo foges foge fugimos fugis fogem fuja fujas fujamos fujais fujam fugido",
  gerir: "giro geres gere gerimos geris gerem gira giras giramos girais giram gerido",
  subir: "subo sobes sobe subimos subis sobem suba subas subamos subais subam subido",
  engolir: `
    engulo engoles engole engolimos engolis engolem engula engulas engulamos engulais engulam
    engolido`,
  cuspir: "cuspo cospes cospe cuspimos cuspis cospem cuspa cuspas cuspamos cuspais cuspam cuspido",
  odiar: "odeio odeias odeia odiamos odiais odeiam odeie odeies odiemos odieis odeiem odiado",
  ansiar: `
    anseio anseias anseia ansiamos ansiais anseiam anseie anseies ansiemos ansieis anseiem ansiado`,
  mediar: `
    medeio medeias medeia mediamos mediais medeiam medeie medeies mediemos medieis medeiem mediado`,
  remediar: `
    remedeio remedeias remedeia remediamos remediais remedeiam remedeie remedeies remediemos
    remedieis remedeiem remediado`,
  incendiar: `
    incendeio incendeias incendeia incendiamos incendiais incendeiam incendeie incendeies
    incendiemos incendieis incendeiem incendiado`,
  bom: "boa boas bons",
  mau: "má más maus",
};

/** Verbs that live on inside compounds (obter, compor), with the prefixes they take. */
export const COMPOUND_PREFIXES: readonly (readonly [lemma: string, prefixes: readonly string[]])[] = [
  ["ter", "a abs con de entre man ob re sus".split(" ")],
  ["vir", "ad con de inter pro sobre".split(" ")],
  ["fazer", "contra des per re satis".split(" ")],
  ["dizer", "ben con contra des inter mal pre re".split(" ")],
  ["ver", "ante entre pre pro re".split(" ")],
  ["pôr", "com de dis ex im inter o pro re sobre su trans".split(" ")],
  ["querer", "re".split(" ")],
];

/** The search key of an irregular form leads to its base forms, in the order of the table. */
export const PORTUGUESE_IRREGULAR_LEMMAS: ReadonlyMap<string, readonly string[]> = irregularLemmas();

/**
 * Turns the table inside out while the module loads. The constant above calls it before this point
 * is reached, which works because function declarations are hoisted; as an arrow function in a
 * const it would throw. FORMS is read during that call, so it has to stay above the constant.
 */
function irregularLemmas(): Map<string, string[]> {
  const lemmas = new Map<string, string[]>();
  // Rows come in the order they are written, and that order settles which base form is listed
  // first: foi gives ser before ir, and vimos gives vir before ver. Moving a row can change which
  // verb such a form finds.
  for (const [lemma, forms] of Object.entries(FORMS)) {
    for (const form of forms.trim().split(/\s+/)) {
      // Accents are lost in the key, so pode and pôde meet under one key. This map can therefore
      // only suggest base forms; isIrregularForm compares the accents afterwards.
      const key = normalizeWordSearch(form);
      const known = lemmas.get(key);
      // The first row with a key starts its list and later rows are added behind it. The check for
      // a known lemma matters within a row too: saia and saía both belong to sair and share a key,
      // and sair should be listed once.
      if (!known) lemmas.set(key, [lemma]);
      else if (!known.includes(lemma)) known.push(lemma);
    }
  }
  // The size of this map is checked by a test, so a form added to the table with a new key means a
  // new number there.
  return lemmas;
}

/**
 * The same rows with their accents kept, as sets, so that a spelling listed twice counts once
 * towards the size that irregularity measures. The trim is essential: rows start with a line
 * break, and splitting them untrimmed would put an empty string in the set. isIrregularForm uses
 * the empty string for a form without the right prefix, so such forms would then be accepted.
 */
const WRITTEN_FORMS: ReadonlyMap<string, ReadonlySet<string>> = new Map(
  Object.entries(FORMS).map(([lemma, forms]) => [lemma, new Set(forms.trim().split(/\s+/))]),
);

/** The irregular verb inside another and what stands before it: conter is con + ter. */
function partsOf(infinitive: string): [prefix: string, verb: string] {
  // The order of these rows doesn't affect the result, because none of the verbs is the ending of
  // another and so at most one row can fit.
  for (const [verb, prefixes] of COMPOUND_PREFIXES) {
    // The whole infinitive has to be a listed prefix plus the verb. Looking at the ending alone
    // would take escrever for a compound of ver. Pôr loses its circumflex in compounds, so com +
    // por is compared with compor.
    const prefix = prefixes.find((start) => infinitive === start + verb.replace("ô", "o"));
    // The verb goes back as the table spells it, with the circumflex of pôr, since callers use it
    // as a key.
    if (prefix) return [prefix, verb];
  }
  // Simple verbs end up here, whether the table has them or not. The empty prefix tells
  // isIrregularForm to leave out the accent rules for compounds.
  return ["", infinitive];
}

/** How much of a verb the table holds: the forms in which it departs from the rules, or all of them. */
export function irregularity(infinitive: string): "none" | "some" | "whole" {
  // A compound is measured by its inner verb: conter gets the 50 forms of ter. A verb without a
  // row counts as 0.
  const forms = WRITTEN_FORMS.get(partsOf(infinitive)[1])?.size ?? 0;
  // The limit lies between the partial rows and the full ones: sair has 33 forms, ter 50. For
  // "whole", isVerbForm trusts the table alone; for "some", it still tries the regular endings,
  // except those before which stems change, so perda is no form of perder. A partial row that grew
  // beyond 45 would lose the regular forms it doesn't list.
  return forms > 45 ? "whole" : forms ? "some" : "none";
}

/** Whether the table has the form with these accents. Older books write vêem and fôr as well. */
export function isIrregularForm(form: string, infinitive: string): boolean {
  // Obtenho and obter give ob and ter, which leaves tenho to be found in the row of ter.
  const [prefix, verb] = partsOf(infinitive);
  // An empty prefix cuts nothing off. A form that lacks the prefix becomes an empty string, which
  // no row contains, so tenho is refused for obter.
  let written = form.startsWith(prefix) ? form.slice(prefix.length) : "";
  if (prefix) {
    // Tem and vem get an accent in compounds: contém is conter, contem is contar.
    if (/^[tv]e(?:m|ns)$/.test(written)) return false;
    // Contém leaves tém, which the table has as tem; conténs likewise becomes tens. This has to
    // follow the check above, which would otherwise reject the correct contém along with contem.
    // The plural contêm needs no change, as têm is in the row.
    written = written.replace(/é(m|ns)$/, "e$1");
  }
  // Splits letters from their accents, drops the circumflex and joins the rest again, so vêem
  // becomes veem and fôr becomes for. Acute accents, tildes and cedillas survive and still have to
  // match.
  const modern = written
    .normalize("NFD")
    .replace(/\u0302/g, "")
    .normalize("NFC");
  // Verbs without a row give undefined here and false below, which leaves them to the ending rules
  // in isVerbForm.
  const forms = WRITTEN_FORMS.get(verb);
  // Both spellings are needed. Fôssemos is in the table with its circumflex and would be missed as
  // fossemos, while fôr is found only without it. The reverse isn't forgiven: ve is not accepted
  // for vê.
  return forms?.has(written) === true || forms?.has(modern) === true;
}
