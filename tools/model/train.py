"""Fits the model on generated statement lines and writes its files: train.py LINES FOLDER.

LINES holds a type, a category, a subcategory and a description on each line, between tabs.
The same lines give the same files with the same version of scikit-learn.
"""

import json
import re
import sys
from pathlib import Path

import numpy as np
from joblib import Parallel, delayed
from sklearn.feature_extraction.text import TfidfVectorizer
from sklearn.linear_model import LogisticRegression

NGRAMS = (2, 5)
MOST_FEATURES = 50_000
# The features are chosen among so many of the most frequent n-grams.
MOST_CANDIDATES = 200_000
# Rarer n-grams are accidents of single names.
FEWEST_LINES = 4
# The higher, the closer the weights follow the lines.
STRENGTH = 10
# Each fit takes a gigabyte or two.
MOST_FITS_AT_ONCE = 6

# By how much each task's scores are spread. Classes are told apart one by one, which leaves their
# scores too close together for a confidence that is worth its name.
TASKS = {"type": 2, "category": 1.2, "subcategory": 1.8}


def main(lines_file, folder):
    rows = [line.split("\t") for line in Path(lines_file).read_text().splitlines()]
    texts = [row[3] for row in rows]
    labels = {task: np.array([row[i] for row in rows]) for i, task in enumerate(TASKS)}

    vocabulary = choose_features(texts, labels["category"])
    vectorizer = analysis(vocabulary=vocabulary)
    features = vectorizer.fit_transform(texts)

    fitted = {task: fit(features, labels[task]) for task in TASKS}

    folder = Path(folder)
    folder.mkdir(parents=True, exist_ok=True)
    write_json(folder / "vocab.json", {word: i for i, word in enumerate(vocabulary)})
    vectorizer.idf_.astype("<f4").tofile(folder / "idf.f32")
    models = {task: write_task(folder, task, *fitted[task]) for task in TASKS}
    manifest = {
        "format": "quibra-classifier-v1",
        "ngram_range": NGRAMS,
        "lowercase": True,
        "sublinear_tf": True,
        "norm": "l2",
        "vocab_size": len(vocabulary),
        "models": {task: models[task] for task in ("category", "subcategory", "type")},
    }
    (folder / "manifest.json").write_text(json.dumps(manifest, indent=2) + "\n")


def analysis(**options):
    return TfidfVectorizer(
        analyzer="char_wb", ngram_range=NGRAMS, sublinear_tf=True, dtype=np.float32, **options
    )


def choose_features(texts, categories):
    """The n-grams that say most about a line's category."""
    vectorizer = analysis(min_df=FEWEST_LINES)
    vectorizer.fit(texts)
    # The rarer a word, the higher its idf. Digits tell only of store and reference numbers.
    by_frequency = sorted(
        (word for word in vectorizer.vocabulary_ if not re.search(r"\d", word)),
        key=lambda word: (vectorizer.idf_[vectorizer.vocabulary_[word]], word),
    )
    candidates = sorted(by_frequency[:MOST_CANDIDATES])
    features = analysis(vocabulary=candidates).fit_transform(texts)
    _, coef, _ = fit(features, categories)
    frequency = np.asarray((features > 0).sum(axis=0)).ravel()
    worth = np.abs(coef).max(axis=0) * np.sqrt(frequency)
    best = np.argsort(-worth, kind="stable")[:MOST_FEATURES]
    return sorted(candidates[i] for i in best)


def fit(features, labels):
    """Weights and an intercept for each class, which is told from all others."""
    classes = sorted(set(labels))

    def fit_class(label):
        model = LogisticRegression(C=STRENGTH, solver="liblinear", random_state=1)
        model.fit(features, labels == label)
        return model.coef_[0].astype(np.float32), model.intercept_[0]

    fitted = Parallel(n_jobs=MOST_FITS_AT_ONCE)(delayed(fit_class)(label) for label in classes)
    return classes, np.array([coef for coef, _ in fitted]), np.array([b for _, b in fitted])


def write_task(folder, task, classes, coef, intercept):
    spread = TASKS[task]
    scale = np.abs(coef).max(axis=1) / 127
    np.round(coef / scale[:, None]).astype("i1").tofile(folder / f"{task}_coef.i8")
    (scale * spread).astype("<f4").tofile(folder / f"{task}_scale.f32")
    (intercept * spread).astype("<f4").tofile(folder / f"{task}_intercept.f32")
    write_json(folder / f"{task}_classes.json", classes)
    return {
        "n_classes": len(classes),
        "coef_path": f"{task}_coef.i8",
        "scale_path": f"{task}_scale.f32",
        "intercept_path": f"{task}_intercept.f32",
        "classes_path": f"{task}_classes.json",
    }


def write_json(path, value):
    path.write_text(json.dumps(value, ensure_ascii=False, separators=(",", ":")) + "\n")


main(*sys.argv[1:])
