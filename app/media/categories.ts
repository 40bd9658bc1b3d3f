import { tr } from "../shell/i18n";

/** The main categories as they are stored, in display order. Screens show them through their labels. */
export const RESOURCE_CATEGORIES = [
  "少儿",
  "分级听读",
  "影视",
  "教学",
  "娱乐",
  "演讲访谈",
  "新闻",
  "VLOG",
  "综艺",
  "Podcast",
] as const;

/** The only two main categories that have subcategories. */
export const RESOURCE_SUBCATEGORIES = {
  影视: ["剧集", "动画", "电影", "电影片段"],
  Podcast: ["语言学习", "新闻时事", "社会文化", "教育知识", "商业科技", "健康生活", "故事娱乐", "访谈对话"],
} as const;

/** The video home's first category: everything. */
export const ALL_VIDEOS = "推荐";
export const FILM_CATEGORY = "影视";
export const PODCAST_CATEGORY = "Podcast";

const CATEGORY_LABELS: Record<string, readonly [english: string, portuguese: string]> = {
  推荐: ["Featured", "Destaques"],
  少儿: ["Kids", "Infantil"],
  分级听读: ["Graded", "Por nível"],
  影视: ["Film & TV", "Filmes e TV"],
  教学: ["Lessons", "Aulas"],
  娱乐: ["Entertainment", "Entretenimento"],
  演讲访谈: ["Talks", "Palestras"],
  新闻: ["News", "Notícias"],
  VLOG: ["VLOG", "VLOG"],
  综艺: ["Variety shows", "Variedades"],
  语言学习: ["Language learning", "Aprender línguas"],
  新闻时事: ["News & current affairs", "Notícias e atualidades"],
  社会文化: ["Society & culture", "Sociedade e cultura"],
  教育知识: ["Education", "Educação"],
  商业科技: ["Business & technology", "Negócios e tecnologia"],
  健康生活: ["Health & lifestyle", "Saúde e bem-estar"],
  故事娱乐: ["Stories & entertainment", "Histórias e entretenimento"],
  访谈对话: ["Interviews", "Entrevistas"],
};

const FILM_LABELS: Record<string, readonly [english: string, brazilian: string, european: string]> = {
  剧集: ["Series", "Séries", "Séries"],
  动画: ["Animation", "Animação", "Animação"],
  电影: ["Films", "Filmes", "Filmes"],
  电影片段: ["Film clips", "Trechos de filmes", "Excertos de filmes"],
};

export function localizeCategory(value: string): string {
  const labels = CATEGORY_LABELS[value];
  return labels ? tr(value, ...labels) : value;
}

export function localizeFilmSubcategory(value: string): string {
  const labels = FILM_LABELS[value];
  return labels ? tr(value, ...labels) : value;
}

/** The parts of an item's category text, as stored. */
export function categoryParts(category: string): string[] {
  return category.split("·").map((part) => part.trim());
}

/** An item's category text with every part in the interface language. */
export function localizeCategoryText(category: string): string {
  return categoryParts(category)
    .map((part) => localizeFilmSubcategory(localizeCategory(part)))
    .join(" · ");
}
